import type { AlertButton } from './types'

/** What the back button and a tap outside press. An alert whose every button does something must be answered. */
export const findWayOut = (buttons: AlertButton[]): AlertButton | undefined =>
  buttons.find(({ style }) => style === 'cancel') ?? buttons.find(({ onPress }) => !onPress)
