import { mapValues } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation, PersistentState } from '#/foundations/stateTypes'
import { findLostLinks } from '#/syncing/background/twoDevices/findLostLinks'
import { type Deletions, findUnseen, type Unseen } from '#/syncing/background/twoDevices/findUnseen'
import { joinSamePassages } from '#/syncing/background/twoDevices/joinSamePassages'
import { keepHighlight } from '#/syncing/background/twoDevices/keepHighlight'
import { keepSaved } from '#/syncing/background/twoDevices/keepSaved'
import { ServerState } from '#/syncing/background/twoDevices/ServerState'

type Documents = Record<string, Document>

/** What a pull has brought, and what the device knows of it. */
export interface Comparison {
  /** What has changed on the server. */
  server: Documents
  rssFeeds: PersistentState['rssFeeds']
  /** The device's copies of it: those that live, and those that it holds as deleted. */
  local: Documents
  deletedCopies: Documents
  /** The documents of highlights that have changed: those that the device holds as deleted. */
  trash: Documents
  /** The highlights of documents in which the server has deleted one. */
  neighbours: Documents
  /** Of all that has changed, and of the doubtful children. */
  deletions: Deletions
  /** By this device, since the last pull. */
  deletedSincePull: string[]
}

export const listHighlights = (server: Documents): Document[] =>
  Object.values(server).filter(({ category }) => category === Category.Highlight)

/**
 * What puts right what two devices did without knowing of each other; mostly nothing. Pushes see to it
 * already. This is for two that cross each other. Each patch stands for itself.
 */
export function findCorrection(comparison: Comparison): JsonPatchOperation[][] {
  const { local, deletedCopies, trash, neighbours, deletions, deletedSincePull } = comparison
  const documents = {
    ...mapValues(trash, (document) => ({ ...document, deleted_at: 1 })),
    ...comparison.server,
  }
  const server = new ServerState({ documents }, neighbours)
  const unseen = findUnseen(documents, deletedCopies, deletions).filter(
    ({ highlight }) => highlight.deleted_at && deletedSincePull.includes(highlight.id),
  )
  const kept = [...unseen, ...findStrandedNotes(documents)].flatMap((it) =>
    server.apply(keepHighlight(it, server)),
  )
  const savedIds = deletedSincePull.filter(
    (id) =>
      documents[id]?.saved_from_feed_at &&
      // Else it was kept when the subscription ended, and somebody has deleted it since.
      documents[id].shows_in_feed !== false &&
      deletedCopies[id] &&
      !deletedCopies[id].saved_from_feed_at,
  )
  kept.push(
    ...keepSaved(savedIds, { documents, rssFeeds: comparison.rssFeeds }),
    ...joinSamePassages(documents),
  )
  // These documents come again with the next pull, and their lists are looked at then.
  return kept.length > 0 ? [kept] : findLostLinks(local, documents, deletions)
}

/** Who deletes a highlight deletes its notes too. One that lives on was on its way then. */
const findStrandedNotes = (server: Documents): Omit<Unseen, 'hasText'>[] =>
  Object.values(server).flatMap((note) => {
    const highlight = server[note.parent ?? '']
    return note.category === Category.Note && !note.deleted_at && highlight?.deleted_at
      ? [{ highlight, notes: [note], tags: {} }]
      : []
  })
