import { backgroundGate } from '#/foundations/portalGate'
import type { ForegroundMethods } from '#/syncing/foreground/foregroundMethods'
import type { CalledOverPortal } from '#/syncing/gates/calledOverPortal'

/** The foreground's methods, as the background calls them: each answers with a promise. */
export const foreground = backgroundGate.methods as unknown as CalledOverPortal<ForegroundMethods>
