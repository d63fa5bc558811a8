import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

const DOCUMENT_PATH = /^\/documents\/([^/]+)$/

const listRemovedIds = (patch: JsonPatchOperation[]): string[] =>
  patch.flatMap(({ op, path }) => (op === 'remove' && DOCUMENT_PATH.exec(path)?.[1]) || [])

/** It takes a document, a highlight and a note. */
export const mayRemoveNoteWithDocument = (patch: JsonPatchOperation[]): boolean =>
  listRemovedIds(patch).length >= 3

/**
 * A document goes to the Trash with a new note on a highlight that another device has deleted
 * meanwhile. No pull will find that note alive, so the document lists the highlight again now.
 * `server`: what has changed there since the last pull.
 */
export function keepForRestore(
  patch: JsonPatchOperation[],
  server: Record<string, Document>,
): JsonPatchOperation[] {
  const removedIds = new Set(listRemovedIds(patch))
  const isAlive = (id: string) => server[id] && !server[id].deleted_at
  return [...removedIds].flatMap((id) => {
    const { category, children = [], deleted_at, parent = '' } = server[id] ?? {}
    const isUnlisted = removedIds.has(parent!) && server[parent!]?.children?.includes(id) === false
    return category === Category.Highlight && deleted_at && isUnlisted && children.some(isAlive)
      ? [{ op: 'add', path: `/documents/${parent}/children/-`, value: id }]
      : []
  })
}
