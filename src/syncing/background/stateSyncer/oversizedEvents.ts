import { deepClone } from 'fast-json-patch'
import { partition } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import { getAddedDocuments, getDocumentId, getRemovedId } from '#/foundations/recordPaths'
import type {
  JsonPatchOperation,
  PersistentStateWithDocuments,
  UserEvent,
} from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { applyPatchWithFallback } from '#/syncing/background/stateSyncer/applyPatchWithFallback'
import { changesChildList } from '#/syncing/lists/childLists'
import { isListOperation } from '#/syncing/lists/listChanges'

/** What becomes of an event that the server finds too large. */

export const getPatch = (event: UserEvent | undefined): JsonPatchOperation[] =>
  event?.dataUpdates?.forwardPatch ?? []

export const withPatch = (
  event: UserEvent,
  forwardPatch: JsonPatchOperation[],
  reversePatch: JsonPatchOperation[] = [],
): UserEvent => ({
  ...event,
  dataUpdates: { itemsUpdated: [], ...event.dataUpdates, forwardPatch, reversePatch },
})

/**
 * The first operations as an event of their own, and the rest, which keeps the id. No rest where the
 * event is small enough or can't be split: a test guards all behind it, and a change of lists is one.
 */
export function splitEvent(event: UserEvent, maxOperations: number): [UserEvent, UserEvent?] {
  const patch = getPatch(event)
  if (patch.length <= maxOperations || patch.some(({ op }) => op === 'test')) {
    return [event]
  }
  const [ofLists, ofRest] = partition(patch, (it) => event.listChange && isListOperation(it))
  const others = partition(ofRest, goesBeforeItsHighlight(event)).flat()
  // What is done to one document belongs together, if it fits.
  const border = others
    .slice(0, maxOperations + 1)
    .findLastIndex(
      (it, index, all) => index > 0 && getDocumentId(it) !== getDocumentId(all[index - 1]!),
    )
  const first = others.slice(0, border > 0 ? border : maxOperations)
  if (first.length === 0) {
    return [event]
  }
  // Each part is held against what other devices have done to the whole. Lists are known by their places in it.
  const known = event.dataUpdates!.reversePatch.filter(
    (it) => !changesChildList(it) && !isListOperation(it),
  )
  // The same id when it is sent again, so that the server applies it once.
  const id = `${event.id}-${patch.length}-${first.length}`
  return [
    withPatch({ ...event, id, listChange: undefined }, first, known),
    withPatch(event, [...others.slice(first.length), ...ofLists], known),
  ]
}

/**
 * Who pulls between two parts would take a note that is left for a new one, and bring the deleted highlight back.
 * What goes with a whole document stays listed there for a restore, and so goes after it.
 */
function goesBeforeItsHighlight({ dataUpdates }: UserEvent) {
  const removed = getAddedDocuments(dataUpdates?.reversePatch ?? [])
  return (operation: JsonPatchOperation): boolean => {
    const note = removed.get(getRemovedId(operation) ?? '')
    const highlight = note?.category === Category.Note && removed.get(note.parent ?? '')
    return highlight ? !removed.has(highlight.parent ?? '') : false
  }
}

const isWithin = (path: string, outer: string): boolean => `${path}/`.startsWith(`${outer}/`)

/** A refused operation arrives after later ones, if ever. It takes them in, so as not to undo them. */
export function catchUp(
  refused: JsonPatchOperation[],
  later: JsonPatchOperation[],
): JsonPatchOperation[] {
  const writes = later.filter(({ op }) => op !== 'test')
  return refused
    .filter(({ path }) => !writes.some((write) => isWithin(path, write.path)))
    .map((operation) => {
      const inner = writes
        .filter(({ path }) => isWithin(path, operation.path))
        .map((write) => ({ ...write, path: write.path.slice(operation.path.length) }))
      if (inner.length === 0 || typeof operation.value !== 'object') {
        return operation
      }
      const value = deepClone(operation.value)
      applyPatchWithFallback(value, deepClone(inner))
      return { ...operation, value }
    })
}

/** Writes a refused change into what the server sent, so that a pull doesn't take it off the device. */
export function addRefusedChange(state: PersistentStateWithDocuments, event: UserEvent): void {
  const { documents } = state
  for (const operation of getPatch(event)) {
    const [, id = ''] = /^\/documents\/([^/]+)\//.exec(operation.path) ?? []
    if (documents[id]) {
      // The next push needs it as the server has it.
      documents[id] = deepClone(documents[id])
    }
    const parent = getValueAt(state, operation.path.slice(0, operation.path.lastIndexOf('/')))
    // The state holds only the documents that have changed.
    const isNewDocument = /^\/documents\/[^/]+$/.test(operation.path)
    if (parent && !isNewDocument && operation.op !== 'test' && !isListOperation(operation)) {
      applyPatchWithFallback(state, [deepClone(operation)])
    }
  }
}
