import { keyBy, uniqBy } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { findHeir, getText, holdsText } from '#/syncing/background/twoDevices/findHeir'
import { type Deletions, findLostLinks } from '#/syncing/background/twoDevices/findLostLinks'
import { findStrandedTags } from '#/syncing/background/twoDevices/findStrandedTags'
import {
  addDocument,
  asAlive,
  listInDeletedDocuments,
  listRevived,
} from '#/syncing/background/twoDevices/reviveHighlight'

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
  const extended = findDeletedUnseen(comparison)
  const annotated = findDeletedWithNewNote(comparison)
  const revived = uniqBy(
    [
      ...extended.flatMap((gone) => listRevived(gone, comparison.server)),
      ...annotated.filter(({ parent }) => !comparison.server[parent!]!.deleted_at).map(asAlive),
    ],
    'id',
  )
  const server = { ...comparison.server, ...keyBy(revived, 'id') }
  const possibleHeirs = { ...neighbours, ...server }
  return [
    ...revived.map(addDocument),
    ...listInDeletedDocuments([...extended, ...annotated], server),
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
  return listDeletedHighlights(server).filter(
    (gone) =>
      deletedCopies[gone.id] &&
      (server[gone.parent!] || deletions.get(gone.parent!) === false) &&
      !holdsText(getText(deletedCopies[gone.id]), getText(gone)) &&
      !findHeir(gone, { ...neighbours, ...server }),
  )
}

/**
 * Who deletes a highlight deletes the notes that they know of. One that lives on was written on
 * another device, and has no Trash to be found in.
 */
function findDeletedWithNewNote({ server, neighbours }: Comparison): Document[] {
  const annotatedIds = new Set(
    Object.values(server).flatMap(({ category, deleted_at, parent }) =>
      category === Category.Note && !deleted_at ? [parent] : [],
    ),
  )
  return listDeletedHighlights(server).filter(
    (gone) =>
      annotatedIds.has(gone.id) &&
      // The device that has not heard of the deletion gets the document too, and can list it again.
      server[gone.parent!] &&
      !findHeir(gone, { ...neighbours, ...server }),
  )
}
