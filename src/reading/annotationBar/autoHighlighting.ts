/*
 * Writes the autohighlighting choice into the persistent settings under a named event.
 */
import type { UserInteraction } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'

/** Whether a finished selection becomes a highlight by itself. */
export async function setIsAutoHighlightingEnabled({
  isEnabled,
  userInteraction,
}: {
  isEnabled: boolean
  userInteraction: UserInteraction
}): Promise<void> {
  await updateState(
    ({ persistent: { settings } }) => {
      // The spread keeps the other mobile settings, and also works if there are none yet.
      settings.mobile = { ...settings.mobile, autoHighlight: isEnabled }
    },
    { eventName: 'auto-highlighting-setting-updated', userInteraction },
  )
}
