import { difference, isEqual, union, xor } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { type Deletions, isInTrash } from '#/syncing/background/twoDevices/findUnseen'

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
 * document, or one deleted long ago is back in the list. The answer has a patch for each such list. It puts
 * that right whole, so that it does no harm when several devices send it, and only as long as the list is the
 * one that was pulled and what it gets lives. `local` and `server` hold what has changed on the server;
 * `deletions` tells of the doubtful children, and `local` has what those hang on.
 */
export function findLostLinks(
  local: Documents,
  server: Documents,
  deletions: Deletions,
): JsonPatchOperation[][] {
  const unlistedChildren = new Map<string, string[]>()
  for (const document of Object.values(server)) {
    const { id, parent } = document
    if (parent && server[parent]?.children && isChild(document) && !document.deleted_at) {
      unlistedChildren.set(parent, [...(unlistedChildren.get(parent) ?? []), id])
    }
  }
  const listKnown = (id: string): string[] =>
    union(server[id]?.children, local[id]?.children, unlistedChildren.get(id))
  /** A note that has moved to another highlight may still be listed where it was. */
  const isListedElsewhere = (childId: string, id: string): boolean => {
    const { parent = '' } = server[childId] ?? deletions.get(childId) ?? {}
    return parent !== id && !server[parent]?.deleted_at && listKnown(parent).includes(childId)
  }
  return Object.values(server).flatMap((document) => {
    const { id, children, deleted_at } = document
    if (!children || deleted_at) {
      return []
    }
    const waitsInTrash = isInTrash(document, server)
    const remaining = listKnown(id).filter((childId) => {
      const child = server[childId]
      // Of a child that it has never seen, the device believes the server's list.
      const isGone = child
        ? child.deleted_at
        : (deletions.get(childId)?.isDeleted ?? !children.includes(childId))
      // The restore of the document brings back the notes that are listed.
      const isWaiting = waitsInTrash && children.includes(childId)
      return (!isGone || isWaiting) && !isListedElsewhere(childId, id)
    })
    const path = `/documents/${id}/children`
    const areAlive = difference(remaining, children).map((childId) => ({
      op: 'test' as const,
      path: `/documents/${childId}/deleted_at`,
      value: '<1',
    }))
    return isEqual(remaining, children)
      ? []
      : [
          [
            { op: 'test', path, value: children },
            ...areAlive,
            { op: 'replace', path, value: remaining },
          ],
        ]
  })
}
