import { intersection, partition, union } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { DOCUMENT_PATH, getAddedDocuments } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { addDocument, asAlive } from '#/syncing/background/twoDevices/keepHighlight'
import { RESTORING_EVENT } from '#/syncing/steeringEvents'

export const listRestoredIds = (eventName: string, patch: JsonPatchOperation[]): string[] =>
  RESTORING_EVENT.test(eventName) ? [...getAddedDocuments(patch).keys()] : []

/**
 * Another device may have deleted the same document, with highlights and notes that this one has
 * never heard of. They come back too. What was deleted by itself is in no list of children any more.
 * `server`: what has changed there since the last pull.
 */
export function completeRestore(
  restoredIds: string[],
  server: Record<string, Document>,
): JsonPatchOperation[] {
  const ids = new Set(restoredIds)
  const missing: Document[] = []
  // The walk takes in the ids that are added on the way.
  for (const id of ids) {
    const { children = [], deleted_at } = server[id] ?? {}
    for (const childId of deleted_at ? children : []) {
      if (server[childId]?.deleted_at && !ids.has(childId)) {
        missing.push(server[childId])
        ids.add(childId)
      }
    }
  }
  return missing.map(asAlive).map(addDocument)
}

/**
 * A note that its highlight no longer lists: another device has replaced it meanwhile, and it stays away.
 * Or this device had deleted it itself (`deletedSincePull`), and it is listed again.
 */
export function fitRestoredNotes(
  patch: JsonPatchOperation[],
  restoredIds: string[],
  server: Record<string, Document>,
  deletedSincePull: string[],
): JsonPatchOperation[] {
  const unlisted = patch.flatMap(({ op, path, value }) => {
    const { id, category, parent = '' } = (value ?? {}) as Partial<Document>
    return op === 'add' &&
      DOCUMENT_PATH.test(path) &&
      category === Category.Note &&
      restoredIds.includes(parent) &&
      server[parent]?.children?.includes(id!) === false
      ? [{ path, id, listPath: `/documents/${parent}/children/-` }]
      : []
  })
  const [own, replaced] = partition(unlisted, ({ id }) => deletedSincePull.includes(id!))
  return [
    ...patch.filter(({ path }) => !replaced.some((it) => it.path === path)),
    ...own.map(({ id, listPath }) => ({ op: 'add' as const, path: listPath, value: id })),
  ]
}

/**
 * The server brings a document back as it has it, also with its own list of highlights. The device may know of
 * more, and its next changes name them by their place in the device's list.
 */
export const sendChildLists = (
  patch: JsonPatchOperation[],
  restoredIds: string[],
  server: Record<string, Document>,
): JsonPatchOperation[] =>
  patch.flatMap((operation) => {
    const { id, parent, children } = (operation.value ?? {}) as Partial<Document>
    if (parent || !children || !restoredIds.includes(id!) || !DOCUMENT_PATH.test(operation.path)) {
      return [operation]
    }
    const present = server[id!]?.children
    const value = present ? union(present, intersection(children, restoredIds)) : children
    return [operation, { op: 'replace', path: `${operation.path}/children`, value }]
  })
