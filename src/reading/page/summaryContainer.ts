/*
 * Flips and reads the flags in the client state that say whether a summary is expanded. Both
 * toggles share one helper, whose key type admits only flags named in this pattern, and each
 * records its own event name as a tap.
 */
import { globalState } from '#/store/state/globalState'
import type { ClientState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'

/** The summary above a text, and the one in lists, stay as the reader last had them. */

async function toggle(
  key: Extract<keyof ClientState, `is${string}SummaryContainerExpanded`>,
  eventName: string,
): Promise<void> {
  await updateState(
    ({ client }) => {
      // The old value is read inside the update, not passed in by the caller. A flag that was
      // never set counts as closed, so the first toggle opens it.
      client[key] = !client[key]
    },
    { eventName, userInteraction: 'tap' },
  )
}

export const toggleDocumentSummaryContainer = (): Promise<void> =>
  toggle('isDocumentSummaryContainerExpanded', 'document-summary-container-toggled')

export const toggleDocumentListSummaryContainer = (): Promise<void> =>
  toggle('isDocumentListSummaryContainerExpanded', 'document-list-summary-container-toggled')

export const useIsDocumentSummaryExpanded = (): boolean =>
  globalState(({ client }) => Boolean(client.isDocumentSummaryContainerExpanded))
