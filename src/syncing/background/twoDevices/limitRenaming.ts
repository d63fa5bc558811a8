import { renameTagInQuery } from '#/filters-compiler/tagNames'
import type { Document, DocumentTag } from '#/foundations/documents/documentTypes'
import { getDocumentId } from '#/foundations/recordPaths'
import type { JsonPatchOperation, PersistentState, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { TAG_RENAMED_EVENT_NAME } from '#/syncing/steeringEvents'

export const isOnTag = ({ path }: JsonPatchOperation): boolean =>
  /^\/documents\/[^/]+\/tags\/[^/]+$/.test(path)

export const listRetaggedIds = (name: string, patch: JsonPatchOperation[]): string[] =>
  name === TAG_RENAMED_EVENT_NAME ? patch.flatMap((it) => getDocumentId(it) ?? []) : []

/** Leaves out the documents that another device has taken the tag off meanwhile. */
export function limitRenaming(event: UserEvent, documents: Record<string, Document>): UserEvent {
  const { name, dataUpdates } = event
  if (name !== TAG_RENAMED_EVENT_NAME || !dataUpdates) {
    return event
  }
  const taggedIds = dataUpdates.reversePatch
    .filter((it) => it.op !== 'remove' && isOnTag(it) && getValueAt({ documents }, it.path))
    .map(getDocumentId)
  const forwardPatch = dataUpdates.forwardPatch.filter((it) => {
    const id = getDocumentId(it) ?? ''
    return !documents[id] || taggedIds.includes(id) || !isOnTag(it)
  })
  return { ...event, dataUpdates: { ...dataUpdates, forwardPatch } }
}

/** The tag, on the first document of those that had it, and what has taken its place there or on another. */
function findRenaming({ name, dataUpdates }: UserEvent) {
  const { forwardPatch = [], reversePatch = [] } = dataUpdates ?? {}
  const onTags = name === TAG_RENAMED_EVENT_NAME ? forwardPatch.filter(isOnTag) : []
  const [removal, after] = [true, false].map((isRemoval) =>
    onTags.find(({ op }) => (op === 'remove') === isRemoval),
  )
  const before = reversePatch.find(({ path }) => path === removal?.path)
  return before && after ? { before, after } : undefined
}

/** The documents that another device has given the tag meanwhile have it by its new name, too. */
export function renameInOtherDocuments(
  event: UserEvent,
  documents: Record<string, Document>,
): JsonPatchOperation[] {
  const renaming = findRenaming(event)
  if (!renaming) {
    return []
  }
  const { before, after } = renaming
  const knownIds = event.dataUpdates?.forwardPatch.map(getDocumentId)
  const pathOf = (id: string, { path }: JsonPatchOperation) => path.replace(/[^/]+(?=\/tags\/)/, id)
  return Object.values(documents)
    .filter(({ id }) => !knownIds?.includes(id) && getValueAt({ documents }, pathOf(id, before)))
    .flatMap(({ id }) => [
      { op: 'remove', path: pathOf(id, before) },
      { op: 'add', path: pathOf(id, after), value: after.value },
    ])
}

/** Also in the views that another device has made or changed meanwhile, of which this one has no event. */
export function renameInAllViews(
  event: UserEvent,
  { filteredViews }: PersistentState,
): JsonPatchOperation[] {
  const renaming = findRenaming(event)
  if (!renaming) {
    return []
  }
  const [prevName, newName] = [renaming.before, renaming.after].map(
    ({ value }) => (value as DocumentTag).name,
  ) as [string, string]
  return Object.entries(filteredViews ?? {}).flatMap(([id, view]) => {
    // The server's state may hold malformed views.
    const query = String(view?.query ?? '')
    const path = `/filteredViews/${id}/query`
    const value = renameTagInQuery(query, prevName, newName)
    return value === query
      ? []
      : [
          { op: 'test', path, value: query },
          { op: 'replace', path, value },
        ]
  })
}
