import { omit } from 'lodash-es'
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
    .map((record) => omit(record, 'deleted_at') as Document)
}

export const addDocument = (document: Document): JsonPatchOperation => ({
  op: 'add',
  path: `/documents/${document.id}`,
  value: document,
})
