import { groupBy, omit, union } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

type Documents = Record<string, Document>

/** The deleted highlight and its notes, alive again. Nothing where its whole document is deleted. */
export function listRevived(highlight: Document, server: Documents): Document[] {
  if (server[highlight.parent!]?.deleted_at) {
    return []
  }
  return [highlight, ...(highlight.children ?? []).flatMap((id) => server[id] ?? [])]
    .filter(({ deleted_at }) => deleted_at)
    .map(asAlive)
}

/** Where their whole document is deleted, it lists them again: they come back when it does. */
export const listInDeletedDocuments = (
  highlights: Document[],
  server: Documents,
): JsonPatchOperation[] =>
  Object.entries(groupBy(highlights, 'parent')).flatMap(([id, ofDocument]) => {
    const { children = [], deleted_at } = server[id] ?? {}
    const value = union(
      children,
      ofDocument.map((it) => it.id),
    )
    return deleted_at && value.length > children.length
      ? [{ op: 'replace', path: `/documents/${id}/children`, value }]
      : []
  })

export const asAlive = (record: Document): Document => omit(record, 'deleted_at') as Document

export const addDocument = (document: Document): JsonPatchOperation => ({
  op: 'add',
  path: `/documents/${document.id}`,
  value: document,
})
