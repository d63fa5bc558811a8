import { difference, isEqual, keyBy, map, remove, union } from 'lodash-es'
import type { DatabaseUpdateOptions } from '#/database/collection'
import { database } from '#/database/database'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { getAddedDocuments, getDocumentId, getRemovedId } from '#/foundations/recordPaths'
import type {
  JsonPatchOperation,
  ListChange,
  UserEvent,
  UserInteraction,
} from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'
import { getValueAt } from '#/store/state/persistentDiff'
import {
  addUndoneUserEvent,
  getRecentUserEventsWithDataUpdates,
} from '#/store/state/recordedEvents'
import { removeToast } from '#/store/toasts'
import { setFocusedDocumentId } from '#/store/transientState'
import { updateAllStateUsingJsonPatchOperations } from '#/syncing/foreground/jsonPatches'
import { findRunningAction } from '#/syncing/foreground/runningActions'
import { fitChildLists } from '#/syncing/lists/childLists'
import { fitToState, reverseListChange } from '#/syncing/lists/listChanges'
import { DOCUMENT_DELETED_EVENT_NAME, DOCUMENT_MOVED_EVENT_NAME } from '#/syncing/steeringEvents'
import { findTravel } from '#/syncing/values/findTravel'
import {
  type Change,
  isHeld,
  isMerged,
  leaveOutTests,
  mergeValues,
} from '#/syncing/values/mergeValues'

const logger = makeLogger('undo')

/** Takes back the event and everything else that belongs to the same action, newest first. */
export async function undoDocumentAction(
  eventId: string,
  userInteraction: UserInteraction,
  eventName = 'undo-action',
): Promise<void> {
  const undoList = getRecentUserEventsWithDataUpdates()
  const userEvent = undoList.find(({ id }) => id === eventId)
  if (!userEvent) {
    logger.error('No such event exists', { eventId })
    return
  }

  const { correlationId } = userEvent
  const runningAction = findRunningAction(correlationId)
  if (runningAction) {
    // Of one that fails, what it has written is undone.
    await Promise.allSettled([runningAction])
    return undoDocumentAction(eventId, userInteraction, eventName)
  }
  const takeGroup = () => remove(undoList, (it) => it.correlationId === correlationId).reverse()
  const group = takeGroup()
  // Not after the writes: by then the toast may be that of something else.
  removeToast()
  for (let index = 0; index < group.length; index++) {
    const event = group[index]!
    addUndoneUserEvent(event)
    try {
      const options = { correlationId, eventName, isUndoable: false, userInteraction }
      const patch = await fitToDevice(
        {
          name: event.name,
          dataUpdates: event.dataUpdates && {
            forwardPatch: event.dataUpdates.reversePatch,
            reversePatch: event.dataUpdates.forwardPatch,
          },
        },
        event.listChange && reverseListChange(event.listChange),
      )
      const operations = await restoreHeldDocuments(patch, options)
      await updateAllStateUsingJsonPatchOperations({
        operations,
        canModifyOperations: false,
        // As it was written: in parts, thousands of documents would take a minute.
        batchSize: operations.length,
        extraStateChanger: (state) => {
          state.canUndoAction = false
        },
        ...options,
      })
    } catch (error) {
      putBackOnUndoList(group.slice(index + 1))
      throw error
    }
    // A bulk action is not waited for, and may have written another batch.
    group.splice(index + 1, 0, ...takeGroup())
  }

  const [firstItem] = userEvent.dataUpdates?.itemsUpdated ?? []
  const isRefocusing =
    userEvent.name === DOCUMENT_MOVED_EVENT_NAME || userEvent.name === DOCUMENT_DELETED_EVENT_NAME
  // An open sheet goes on acting on the document that it was opened for.
  const isSheetOpen = globalState.getState().cmdPalette.isOpen
  if (isRefocusing && !isSheetOpen && firstItem?.type === 'documents' && firstItem.id) {
    await setFocusedDocumentId(firstItem.id, { userInteraction: null })
  }
  appEventEmitter.emit('undid-action', { events: group })
}

/**
 * What was deleted comes back as the device has it by now: another one may have changed it since. Gives
 * what is left to do of the patch.
 */
export async function restoreHeldDocuments(
  patch: JsonPatchOperation[],
  options: DatabaseUpdateOptions,
): Promise<JsonPatchOperation[]> {
  const added = getAddedDocuments(patch)
  if (added.size === 0) {
    return patch
  }
  const { documents } = database.collections
  const restore = (document: Document) => {
    const children = added.get(document.id)?.children
    return {
      ...document,
      _deleted: false,
      ...(children && { children: union(document.children, children) }),
    }
  }
  const whereHeld = { ...options, logLevelIfNothingFound: 'off' } as const
  const ids = [...added.keys()]
  const { queryResult: restored } = await documents.findAndIncrementalModify(
    { selector: { id: { $in: ids }, _deleted: true } },
    restore,
    whereHeld,
  )
  const { queryResult: living } = await documents.findByIdsAndIncrementalModify(
    difference(ids, map(restored, 'id')),
    restore,
    whereHeld,
  )
  const heldPaths = new Set([...restored, ...living].map(({ id }) => `/documents/${id}`))
  return patch.filter(({ op, path }) => op !== 'add' || !heldPaths.has(path))
}

/** A pull, or the person, may have changed the state since the patches were made. */
export async function fitToDevice(
  change: Change,
  listChange: ListChange | undefined,
): Promise<JsonPatchOperation[]> {
  const patches = change.dataUpdates ?? { forwardPatch: [], reversePatch: [] }
  const { persistent } = globalState.getState()
  const changedIds = union(patches.forwardPatch.flatMap((it) => getDocumentId(it) ?? []))
  const documents = keyBy(
    await database.collections.documents.findByIds<Document>(changedIds),
    'id',
  )
  const state = { ...persistent, documents }
  const made = keyBy(patches.reversePatch, 'path')
  const others = patches.forwardPatch.filter(
    (it) => !isMerged(it) && !isChangedSince(it, made, state),
  )
  const stayingIds = await listNotedSince(others)
  const patch = fitChildLists({ ...patches, forwardPatch: others }, documents, stayingIds).filter(
    (it) => !stayingIds.includes(getRemovedId(it) ?? ''),
  )
  // What others have changed since stays, as when a change is repeated.
  const all = leaveOutTests([...patch, ...mergeValues([change], state, state)])
  return leaveOutTests(fitToState(all, listChange, persistent))
}

/** It no longer holds what `made` has put there, so what it holds is not this action's to take back. */
function isChangedSince(
  { path }: JsonPatchOperation,
  made: Record<string, JsonPatchOperation>,
  state: { documents: Record<string, Document> },
): boolean {
  const valuePath = getDecisivePath(path, state.documents)
  if (!valuePath || !isHeld(state, valuePath)) {
    return false
  }
  let madePath = valuePath
  while (madePath && !made[madePath]) {
    // It may have come with its record.
    madePath = madePath.slice(0, madePath.lastIndexOf('/'))
  }
  const value = getValueAt(
    { made: made[madePath]?.value },
    `/made${valuePath.slice(madePath.length)}`,
  )
  return Boolean(madePath) && !isEqual(value, getValueAt(state, valuePath))
}

/**
 * A title, or another member of a record, stands for itself. A highlight's fields go with its text. All else is
 * taken back whoever has changed it: in parts, a move would leave a document in no place at all.
 */
function getDecisivePath(path: string, documents: Record<string, Document>): string | undefined {
  const { travel, valuePath } = findTravel(path)
  if (travel === 'members' || travel === 'fields') {
    return valuePath === path ? undefined : path
  }
  const [, documentPath, id = ''] = /^(\/documents\/([^/]+))\/[^/]+$/.exec(path) ?? []
  const isOfHighlight = !travel && documents[id]?.category === Category.Highlight
  return isOfHighlight ? `${documentPath}/content` : undefined
}

/** The highlights that the patch removes although they have got a note since: it would be seen no more. */
async function listNotedSince(patch: JsonPatchOperation[]): Promise<string[]> {
  const { documents } = database.collections
  const removedIds = patch.flatMap((it) => getRemovedId(it) ?? [])
  const highlights = (await documents.findByIds(removedIds)).filter(
    // What goes with a whole document comes back with it.
    ({ category, parent = '' }) => category === Category.Highlight && !removedIds.includes(parent),
  )
  const noteIds = highlights.flatMap(({ children = [] }) => difference(children, removedIds))
  const notes = await documents.findByIds(noteIds)
  const noted = highlights.filter(({ children }) => notes.some(({ id }) => children?.includes(id)))
  return map(noted, 'id')
}

/** What could not be undone because an event before it failed stays undoable. */
function putBackOnUndoList(events: UserEvent[]): void {
  const undoList = getRecentUserEventsWithDataUpdates()
  undoList.push(...events)
  undoList.sort((a, b) => a.timestamp - b.timestamp)
}
