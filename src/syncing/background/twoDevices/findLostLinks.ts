import { isEqual, xor } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import type { Deletions } from '#/syncing/background/twoDevices/findUnseen'

type Documents = Record<string, Document>

const isChild = ({ category }: Document): boolean =>
  category === Category.Highlight || category === Category.Note

/** The children that only one side lists, and of which the server has no news. */
export const listDoubtfulChildren = (local: Documents, server: Documents): string[] =>
  Object.values(server)
    .flatMap(({ id, children }) => xor(children ?? [], local[id]?.children ?? []))
    .filter((childId) => !server[childId])

/**
 * Lists of children are patched by position. When two devices change one without knowing of each
 * other, the server may take out another child than was meant, and a highlight is gone from its
 * document, or one deleted long ago is back in the list. The answer puts such lists right: whole, so
 * that it does no harm when several devices send it. `local` and `server` hold what has changed on the
 * server; `deletions` tells of the doubtful children.
 */
export function findLostLinks(
  local: Documents,
  server: Documents,
  deletions: Deletions,
): JsonPatchOperation[] {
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
    const remaining = [...new Set(known)].filter((childId) => {
      const child = server[childId]
      if (child) {
        return !child.deleted_at && !isListedElsewhere(child, id, server)
      }
      const held = deletions.get(childId)
      // Of a child that it has never seen, the device believes the server's list.
      return held ? !held.isDeleted && held.parent === id : children.includes(childId)
    })
    return isEqual(remaining, children)
      ? []
      : [{ op: 'replace', path: `/documents/${id}/children`, value: remaining }]
  })
}

/** A note that was passed on to another highlight may still be listed by the one where it was. */
function isListedElsewhere({ parent }: Document, id: string, server: Documents): boolean {
  const owner = server[parent ?? '']
  return Boolean(owner?.children && !owner.deleted_at && owner.id !== id)
}
