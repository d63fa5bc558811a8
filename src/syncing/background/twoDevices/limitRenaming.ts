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

const findTag = (patch: JsonPatchOperation[] = []): JsonPatchOperation | undefined =>
  patch.find((it) => it.op !== 'remove' && isOnTag(it))

const findTagName = (patch?: JsonPatchOperation[]): string | undefined =>
  (findTag(patch)?.value as DocumentTag | undefined)?.name

/** The documents that another device has given the tag meanwhile have it by its new name, too. */
export function renameInOtherDocuments(
  { name, dataUpdates }: UserEvent,
  documents: Record<string, Document>,
): JsonPatchOperation[] {
  const before = findTag(dataUpdates?.reversePatch)
  const after = findTag(dataUpdates?.forwardPatch)
  if (name !== TAG_RENAMED_EVENT_NAME || !before || !after) {
    return []
  }
  const knownIds = dataUpdates?.forwardPatch.map(getDocumentId)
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
  { name, dataUpdates }: UserEvent,
  { filteredViews }: PersistentState,
): JsonPatchOperation[] {
  const prevName = findTagName(dataUpdates?.reversePatch)
  const newName = findTagName(dataUpdates?.forwardPatch)
  if (name !== TAG_RENAMED_EVENT_NAME || !prevName || !newName) {
    return []
  }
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
