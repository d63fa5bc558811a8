import type { Document } from '#/foundations/documents/documentTypes'
import { getMemberPath } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { findHeir } from '#/syncing/background/twoDevices/findHeir'

type Documents = Record<string, Document>

/**
 * Gives the longer highlight the tags that were put on one while another device merged it in. Either
 * device can tell them: the tagging one by their time, the merging one since its deleted copy lacks
 * them. All other tags went along with the merge: if the longer one lacks them, somebody took them off.
 */
export function findStrandedTags({
  local,
  server,
  possibleHeirs,
  deletedCopies,
  lastPulledAt,
}: {
  local: Documents
  server: Documents
  possibleHeirs: Documents
  deletedCopies: Documents
  lastPulledAt: number
}): JsonPatchOperation[] {
  return Object.values(server).flatMap((gone) => {
    const [own, deletedCopy] = [local[gone.id], deletedCopies[gone.id]]
    const stranded = Object.entries(gone.tags ?? {}).filter(([key, { created }]) =>
      deletedCopy ? !hasTag(deletedCopy, key) : hasTag(own, key) && created >= lastPulledAt,
    )
    const heir = stranded.length > 0 && findHeir(gone, possibleHeirs)
    return heir
      ? stranded
          .filter(([key]) => !hasTag(heir, key))
          .map(([key, value]) => ({
            op: 'add' as const,
            path: getMemberPath(`/documents/${heir.id}/tags`, key),
            value,
          }))
      : []
  })
}

const hasTag = (document: Document | undefined, key: string): boolean =>
  Object.hasOwn(document?.tags ?? {}, key)
