import { union, uniqBy } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import { getAddedDocuments, getRemovedId } from '#/foundations/recordPaths'
import type {
  JsonPatchOperation,
  PersistentStateWithDocuments,
  UserEvent,
} from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import {
  completeRestore,
  fitRestoredNotes,
  listRestoredIds,
  sendChildLists,
} from '#/syncing/background/twoDevices/completeRestore'
import { fillGaps } from '#/syncing/background/twoDevices/fillGaps'
import type { Comparison } from '#/syncing/background/twoDevices/findCorrection'
import { editsHighlight, followEdits } from '#/syncing/background/twoDevices/followEdits'
import { joinFeeds } from '#/syncing/background/twoDevices/joinFeeds'
import { keepSaved, listSavedIds } from '#/syncing/background/twoDevices/keepSaved'
import { leaveShortlist, leavesShortlist } from '#/syncing/background/twoDevices/leaveShortlist'
import {
  changesLocation,
  changesTagsOrSeen,
  guardLocations,
  limitCollectiveChange,
} from '#/syncing/background/twoDevices/limitCollectiveChange'
import {
  findUnmerged,
  findUnseenAtServer,
  limitDeletions,
  listRemovedHighlights,
  listStaying,
} from '#/syncing/background/twoDevices/limitDeletions'
import {
  isOnTag,
  limitRenaming,
  listRetaggedIds,
  renameInAllViews,
  renameInOtherDocuments,
} from '#/syncing/background/twoDevices/limitRenaming'
import {
  type Known,
  leaveOutOlderPlaces,
  listChosenButDeletedWithOthers,
  type ReadElsewhere,
} from '#/syncing/background/twoDevices/listOvertaken'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import {
  getExtendedId,
  guardExtensions,
  splitExtensions,
  splitRestored,
} from '#/syncing/background/twoDevices/splitExtensions'
import { changesChildList, fitChildLists, listChildrenTakenOut } from '#/syncing/lists/childLists'
import { fitToState, isListOperation } from '#/syncing/lists/listChanges'
import {
  FEED_ADDED_EVENT_NAME,
  getOrigin,
  isUndo,
  LISTENING_DEFAULTS_EVENT_NAME,
} from '#/syncing/steeringEvents'
import { isMerged, leaveOutTests, mergeValues } from '#/syncing/values/mergeValues'
import { makesRecord } from '#/syncing/values/records'

/** The documents, highlights and notes whose state at the server decides what is sent for the event. */
const listDecisiveIds = (event: UserEvent): string[] => {
  const { name, dataUpdates } = event
  return dataUpdates
    ? [
        ...listRetaggedIds(name, dataUpdates.forwardPatch),
        ...dataUpdates.forwardPatch.flatMap((it) => getExtendedId(it) ?? []),
        ...listRemovedHighlights(dataUpdates),
        ...listChildrenTakenOut(dataUpdates),
        ...listRestoredIds(name, dataUpdates.forwardPatch),
        ...listSavedIds(event),
      ]
    : []
}

/**
 * How many events can be sent together. What is sent for some is right only for the state as it is just
 * before them, but only where that has changed since the last pull (`server`).
 */
export function countSendable(events: UserEvent[], server: PersistentStateWithDocuments): number {
  const firstAlone = events.findIndex(
    (it) =>
      listDecisiveIds(it).some((id) => server.documents[id]) ||
      listChosenButDeletedWithOthers(it, server).length > 0,
  )
  return firstAlone < 0 ? events.length : Math.max(1, firstAlone)
}

/** It may ask for a tag that another device has renamed. */
const isQueryOfView = ({ op, path }: JsonPatchOperation): boolean =>
  op !== 'remove' && /^\/filteredViews\/[^/]+(\/query)?$/.test(path)

const makesView = ({ op, path }: JsonPatchOperation, state: object): boolean =>
  op === 'add' && /^\/filteredViews\/[^/]+$/.test(path) && getValueAt(state, path) === undefined

/** Most events mean the same whatever the server holds. */
export const dependsOnServer = (event: UserEvent): boolean =>
  listDecisiveIds(event).length > 0 ||
  Boolean(
    event.listChange ||
      getOrigin(event.name) ||
      isUndo(event) ||
      [FEED_ADDED_EVENT_NAME, LISTENING_DEFAULTS_EVENT_NAME].includes(event.name) ||
      leavesShortlist(event) ||
      event.dataUpdates?.forwardPatch.some(
        (it) =>
          makesRecord(it) ||
          isMerged(it) ||
          changesChildList(it) ||
          changesLocation(it) ||
          isOnTag(it) ||
          isQueryOfView(it) ||
          editsHighlight(it) ||
          getRemovedId(it) !== undefined,
      ),
  )

/**
 * What the event has deleted, unless that was left out to save room. The device may not hold it as deleted any more:
 * the Trash may have been emptied since, or an undo has brought it back.
 */
export const readDeleted = ({ dataUpdates }: UserEvent): Record<string, Document> =>
  Object.fromEntries(getAddedDocuments(dataUpdates?.reversePatch ?? []))

type Held = Known & Pick<Comparison, 'deletedSincePull'> & { readElsewhere?: ReadElsewhere }

/**
 * The event as it is sent, so that it harms nothing that other devices have done since the last pull.
 * `held`: what this device has of that. Each step meets the server as those before it leave it.
 */
export function fitToServer(
  { listChange, ...unfitted }: UserEvent,
  server: ServerState<PersistentStateWithDocuments>,
  held: Held = { deletedCopies: {}, deletions: new Map(), deletedSincePull: [] },
): UserEvent {
  const { documents } = server
  const event = limitRenaming(leaveOutOlderPlaces(unfitted, server, held.readElsewhere), documents)
  const dataUpdates = limitCollectiveChange(event, server.state, held)
  if (!dataUpdates) {
    return event
  }
  // They compare with what is there before the steps below bring a deleted highlight back.
  const guards = [
    ...guardExtensions(dataUpdates, documents),
    ...guardLocations({ ...event, dataUpdates }, documents),
  ]
  const keptIds = union(
    listSavedIds({ ...event, dataUpdates }),
    listChosenButDeletedWithOthers(event, server.state),
  )
  // Before the steps below: what the event puts on a document is to come on top of it.
  const kept = server.apply(keepSaved(keptIds, server.state))
  // Both read where things are before `changes` moves them.
  const merged = server.apply(
    mergeValues([{ ...event, dataUpdates }], server.state, undefined, held.later),
  )
  const offShortlist = server.apply(leaveShortlist(event, documents))
  const unseen = uniqBy(
    [
      ...findUnseenAtServer(documents, held.deletedCopies, held.deletions),
      ...findUnmerged(event, server),
    ],
    'highlight.id',
  )
  const changes = fitChildLists(dataUpdates, documents, listStaying(unseen, server)).filter(
    (operation) => !(listChange && isListOperation(operation)) && !isMerged(operation),
  )
  server.apply(changes.filter((it) => changesChildList(it) || changesLocation(it)))
  const edits = followEdits(changes, server)
  const joined = joinFeeds(fillGaps(edits, server.state, event.name), server.state, event.name)
  const limited = limitDeletions(joined, server, unseen, held.deletedCopies)
  // Not any sooner: a record that is made here would pass for one that the server has.
  server.apply(changes.filter(changesTagsOrSeen))
  const restoredIds = listRestoredIds(event.name, limited)
  const patch = sendChildLists(
    fitRestoredNotes(limited, restoredIds, documents, held.deletedSincePull),
    restoredIds,
    documents,
  )
  const forwardPatch = [
    ...guards,
    ...kept,
    ...offShortlist,
    ...splitExtensions(dataUpdates, documents),
    ...splitRestored(limited, restoredIds, documents),
    ...completeRestore(restoredIds, documents),
    // The query of a folder follows the folder, whatever has come of it until then.
    ...(listChange
      ? fitToState([...patch, ...leaveOutTests(merged)], listChange, server.state)
      : [...patch, ...merged]),
    ...server.apply(renameInOtherDocuments(event, documents)),
    ...server.apply(renameInAllViews(event, server.state)),
  ]
  // Else a query that is written next, in the same request, would pass for one of a view that is gone.
  server.apply(forwardPatch.filter((it) => makesView(it, server.state)))
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}
