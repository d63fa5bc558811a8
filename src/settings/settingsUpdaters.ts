/*
 * Writes the default page into the persistent settings and, on request, confirms it with a toast
 * that can undo the change. The toast comes after the awaited update because it needs the id of
 * the user event produced there.
 */
import type { DefaultPage } from '#/foundations/screenEnums'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/** Writers of settings that all devices of the account share. */

export async function updateDefaultPageSetting(
  defaultPage: DefaultPage,
  { showToast, ...options }: StateUpdateOptionsWithoutEventName & { showToast: boolean },
): Promise<void> {
  // The toast flag has been split off above, so the options passed on hold what concerns the
  // update itself. If the update fails, the rejection reaches the caller and no toast appears.
  const { userEvent } = await updateState(
    ({ persistent }) => {
      persistent.settings.defaultPage = defaultPage
    },
    { ...options, eventName: 'default-page-setting-updated' },
  )
  if (showToast) {
    createToast({
      category: 'success',
      content: 'Default page updated',
      undoableUserEventId: userEvent?.id,
    })
  }
}
