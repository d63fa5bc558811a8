import { makesRecord } from '#/foundations/recordPaths'
import type { PersistentStateWithDocuments, UserEvent } from '#/foundations/stateTypes'
import { completeRestore, listRestoredIds } from '#/syncing/background/twoDevices/completeRestore'
import { changesChildList, fitChildLists } from '#/syncing/background/twoDevices/fitChildLists'
import { joinRecords } from '#/syncing/background/twoDevices/joinRecords'
import {
  keepForRestore,
  mayRemoveNoteWithDocument,
} from '#/syncing/background/twoDevices/keepForRestore'
import {
  changesHighlightText,
  protectHighlights,
} from '#/syncing/background/twoDevices/protectHighlights'
import { fitToState, isListOperation } from '#/syncing/lists/listChanges'

/** What is sent for such an event is right only for the state as it is just before it. */
export function mustTravelAlone({ name, listChange, dataUpdates }: UserEvent): boolean {
  const patch = dataUpdates?.forwardPatch ?? []
  return (
    Boolean(listChange) ||
    patch.some(changesHighlightText) ||
    mayRemoveNoteWithDocument(patch) ||
    listRestoredIds(name, patch).length > 0
  )
}

/** Most events mean the same whatever the server holds. */
export const dependsOnServer = (event: UserEvent): boolean =>
  mustTravelAlone(event) ||
  Boolean(event.dataUpdates?.forwardPatch.some((it) => makesRecord(it) || changesChildList(it)))

/** The event as it is sent, so that it harms nothing that other devices have done since the last pull. */
export function fitToServer(
  { listChange, ...event }: UserEvent,
  server: PersistentStateWithDocuments,
): UserEvent {
  const { dataUpdates } = event
  if (!dataUpdates) {
    return event
  }
  const patch = joinRecords(
    fitChildLists(dataUpdates, server.documents).filter(
      (operation) => !(listChange && isListOperation(operation)),
    ),
    server,
  )
  const forwardPatch = [
    ...protectHighlights(dataUpdates, server.documents),
    ...keepForRestore(patch, server.documents),
    ...completeRestore(listRestoredIds(event.name, patch), server.documents),
    ...(listChange ? fitToState(patch, listChange, server) : patch),
  ]
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}
