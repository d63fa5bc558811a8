import { keyBy } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { findHeir, getText, holdsText } from '#/syncing/background/twoDevices/findHeir'
import { type Deletions, findLostLinks } from '#/syncing/background/twoDevices/findLostLinks'
import { findStrandedTags } from '#/syncing/background/twoDevices/findStrandedTags'
import { addDocument, listRevived } from '#/syncing/background/twoDevices/reviveHighlight'

type Documents = Record<string, Document>

/** What a pull has brought, and what the device knows of it. */
export interface Comparison {
  /** What has changed on the server. */
  server: Documents
  /** The device's copies of it: those that live, and those that it holds as deleted. */
  local: Documents
  deletedCopies: Documents
  /** The device's highlights in the documents in which the server has deleted one. */
  neighbours: Documents
  /** Of those documents, and of the doubtful children. */
  deletions: Deletions
  lastPulledAt: number
}

export const listDeletedHighlights = (server: Documents): Document[] =>
  Object.values(server).filter((it) => it.deleted_at && it.category === Category.Highlight)

/** What puts right what two devices did without knowing of each other; mostly nothing. */
export function findCorrection(comparison: Comparison): JsonPatchOperation[] {
  const { local, deletedCopies, neighbours, deletions, lastPulledAt } = comparison
  const revived = findDeletedUnseen(comparison)
  const server = { ...comparison.server, ...keyBy(revived, 'id') }
  const possibleHeirs = { ...neighbours, ...server }
  return [
    ...revived.map(addDocument),
    ...findLostLinks({ local, server, possibleHeirs, deletions }),
    ...findStrandedTags({ local, server, possibleHeirs, deletedCopies, lastPulledAt }),
  ]
}

/** This device has deleted a highlight, or merged it away, after another one had made it longer. */
function findDeletedUnseen({
  server,
  deletedCopies,
  neighbours,
  deletions,
}: Comparison): Document[] {
  return listDeletedHighlights(server)
    .filter(
      (gone) =>
        deletedCopies[gone.id] &&
        (server[gone.parent!] || deletions.get(gone.parent!) === false) &&
        !holdsText(getText(deletedCopies[gone.id]), getText(gone)) &&
        !findHeir(gone, { ...neighbours, ...server }),
    )
    .flatMap((gone) => listRevived(gone, server))
}
