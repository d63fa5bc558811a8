import { foregroundGate } from '#/foundations/portalGate'
import type { BackgroundMethods } from '#/syncing/background/backgroundMethods'
import type { CalledOverPortal } from '#/syncing/gates/calledOverPortal'

/** The background's methods, as the foreground calls them: each answers with a promise. */
export const background = foregroundGate.methods as unknown as CalledOverPortal<BackgroundMethods>
