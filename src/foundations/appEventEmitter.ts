import { EventEmitter2 } from 'eventemitter2'

/**
 * The app's one event emitter: carries the messages between foreground and background, and events
 * between components, whose names never begin with "portal-".
 */
export const appEventEmitter = new EventEmitter2({ maxListeners: 999, ignoreErrors: true })
