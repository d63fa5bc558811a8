import type { Document } from '#/foundations/documents/documentTypes'
import { getMemberPath } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { findHeir } from '#/syncing/background/twoDevices/findHeir'

type Documents = Record<string, Document>

/**
 * Gives the longer highlight the tags that this device has put on one that another device has merged
 * into it meanwhile. Tags from before the last pull went along with the merge: if the longer one
 * lacks them, somebody has taken them off.
 */
export function findStrandedTags(
  local: Documents,
  server: Documents,
  lastPulledAt: number,
): JsonPatchOperation[] {
  return Object.values(local).flatMap(({ id, tags }) => {
    const added = Object.entries(tags ?? {}).filter(([, { created }]) => created >= lastPulledAt)
    const heir = added.length > 0 && findHeir(server[id], server)
    return heir
      ? added
          .filter(([key]) => !Object.hasOwn(heir.tags ?? {}, key))
          .map(([key, value]) => ({
            op: 'add' as const,
            path: getMemberPath(`/documents/${heir.id}/tags`, key),
            value,
          }))
      : []
  })
}
