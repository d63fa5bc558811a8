import { backgroundGate } from '#/foundations/portalGate'
import type { CalledOverPortal } from '#/syncing/calledOverPortal'
import type { ForegroundMethods } from '#/syncing/foregroundMethods'

/** The foreground's methods, as the background calls them: each answers with a promise. */
export const foreground = backgroundGate.methods as unknown as CalledOverPortal<ForegroundMethods>
