import { makesRecord } from '#/foundations/recordPaths'
import type { PersistentStateWithDocuments, UserEvent } from '#/foundations/stateTypes'
import { completeRestore, listRestoredIds } from '#/syncing/background/twoDevices/completeRestore'
import type { Comparison } from '#/syncing/background/twoDevices/findCorrection'
import { editsHighlight, followEdits } from '#/syncing/background/twoDevices/followEdits'
import { joinRecords } from '#/syncing/background/twoDevices/joinRecords'
import {
  findUnseenAtServer,
  getRemovedId,
  limitDeletions,
  listStaying,
  removesHighlight,
} from '#/syncing/background/twoDevices/limitDeletions'
import {
  changesHighlightText,
  splitExtensions,
} from '#/syncing/background/twoDevices/splitExtensions'
import { changesChildList, fitChildLists, takesChildOut } from '#/syncing/lists/childLists'
import { fitToState, isListOperation } from '#/syncing/lists/listChanges'

/** What is sent for such an event is right only for the state as it is just before it. */
export function mustTravelAlone({ name, listChange, dataUpdates }: UserEvent): boolean {
  return Boolean(
    listChange ||
      (dataUpdates &&
        (dataUpdates.forwardPatch.some(changesHighlightText) ||
          removesHighlight(dataUpdates) ||
          takesChildOut(dataUpdates) ||
          listRestoredIds(name, dataUpdates.forwardPatch).length > 0)),
  )
}

/** Most events mean the same whatever the server holds. */
export const dependsOnServer = (event: UserEvent): boolean =>
  mustTravelAlone(event) ||
  Boolean(
    event.dataUpdates?.forwardPatch.some(
      (it) =>
        makesRecord(it) ||
        changesChildList(it) ||
        editsHighlight(it) ||
        getRemovedId(it) !== undefined,
    ),
  )

type Held = Pick<Comparison, 'deletedCopies' | 'deletions'>

/**
 * The event as it is sent, so that it harms nothing that other devices have done since the last pull.
 * `held`: what this device has of that.
 */
export function fitToServer(
  { listChange, ...event }: UserEvent,
  server: PersistentStateWithDocuments,
  held: Held = { deletedCopies: {}, deletions: new Map() },
): UserEvent {
  const { dataUpdates } = event
  if (!dataUpdates) {
    return event
  }
  const { documents } = server
  const unseen = findUnseenAtServer(documents, held.deletedCopies, held.deletions)
  const edits = followEdits(
    fitChildLists(dataUpdates, documents, listStaying(unseen, documents)).filter(
      (operation) => !(listChange && isListOperation(operation)),
    ),
    documents,
  )
  const patch = limitDeletions(joinRecords(edits, server), documents, unseen)
  const forwardPatch = [
    ...splitExtensions(dataUpdates, documents),
    ...completeRestore(listRestoredIds(event.name, patch), documents),
    ...(listChange ? fitToState(patch, listChange, server) : patch),
  ]
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}
