import { isEqual, keyBy } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { findStrandedNotes } from '#/syncing/stateSyncer/findStrandedNotes'

type Documents = Record<string, Document>

const isChild = ({ category }: Document): boolean =>
  category === Category.Highlight || category === Category.Note

/** Ties highlights and notes to their parents again. Both arguments hold what has changed on the server. */
export function findLostLinks(local: Documents, server: Documents): JsonPatchOperation[] {
  const movedNotes = findStrandedNotes(server)
  return [
    ...movedNotes.map(({ id, parent }) => ({
      op: 'replace' as const,
      path: `/documents/${id}/parent`,
      value: parent,
    })),
    ...mendChildLists(
      local,
      movedNotes.length > 0 ? { ...server, ...keyBy(movedNotes, 'id') } : server,
    ),
  ]
}

/**
 * Lists of children are patched by position. When two devices change one without knowing of each
 * other, the server may take out another child than was meant, and a highlight is gone from its
 * document. The answer puts such lists right: whole, so that it does no harm when several devices
 * send it.
 */
function mendChildLists(local: Documents, server: Documents): JsonPatchOperation[] {
  const unlistedChildren = new Map<string, string[]>()
  for (const document of Object.values(server)) {
    const { id, parent } = document
    if (parent && isChild(document) && !document.deleted_at) {
      unlistedChildren.set(parent, [...(unlistedChildren.get(parent) ?? []), id])
    }
  }
  return Object.values(server).flatMap(({ id, children, deleted_at }) => {
    if (!children || deleted_at) {
      return []
    }
    const known = [...children, ...(local[id]?.children ?? []), ...(unlistedChildren.get(id) ?? [])]
    const remaining = [...new Set(known)].filter((childId) => !server[childId]?.deleted_at)
    return isEqual(remaining, children)
      ? []
      : [{ op: 'replace', path: `/documents/${id}/children`, value: remaining }]
  })
}
