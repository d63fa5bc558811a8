import { groupBy, isEmpty, omit } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, DocumentTags } from '#/foundations/documents/documentTypes'
import { getAddedDocuments, getDocumentId } from '#/foundations/recordPaths'
import type { UserEvent } from '#/foundations/stateTypes'
import { getText, holdsText } from '#/syncing/background/twoDevices/findHeir'

/** How the device holds each record, be it as deleted. Those that it doesn't hold at all are left out. */
export type Deletions = ReadonlyMap<string, { isDeleted: boolean; parent?: string | undefined }>

type Documents = Record<string, Document>

/**
 * For a deletion that is older than the library on this device, which was downloaded anew: what it left on the
 * documents that it took was not there yet.
 */
export function leaveOutNews(deletions: Deletions, { dataUpdates }: UserEvent): Deletions {
  const before = dataUpdates?.reversePatch ?? []
  const knownIds = new Set(before.map(getDocumentId))
  const deleted = getAddedDocuments(before)
  return new Map(
    [...deletions].filter(
      ([id, { isDeleted, parent = '' }]) => isDeleted || knownIds.has(id) || !deleted.has(parent),
    ),
  )
}

/** What other devices have put on a highlight that this one has deleted without knowing of it. */
export interface Unseen {
  /** As the server has it. */
  highlight: Document
  notes: Document[]
  tags: DocumentTags
  hasText: boolean
}

/**
 * A deletion takes only what its device knew, and a merge deletes what it takes up. `server`: what has
 * changed there since the last pull; `deletedCopies`: what this device holds of it as deleted;
 * `deletions` has all that it holds.
 */
export function findUnseen(
  server: Documents,
  deletedCopies: Documents,
  deletions: Deletions,
): Unseen[] {
  const notes = groupBy(
    Object.values(server).filter(({ category }) => category === Category.Note),
    'parent',
  )
  return Object.values(deletedCopies).flatMap((known) => {
    const highlight = server[known.id]
    if (highlight?.category !== Category.Highlight) {
      return []
    }
    const waitsInTrash = isInTrash(highlight, server)
    const unseen: Unseen = {
      highlight,
      notes: (notes[highlight.id] ?? []).filter(
        ({ id, deleted_at }) =>
          !deletions.has(id) && (!deleted_at || (waitsInTrash && highlight.children?.includes(id))),
      ),
      tags: omit(highlight.tags, Object.keys(known.tags ?? {})),
      hasText: !holdsText(getText(known), getText(highlight)),
    }
    return unseen.notes.length > 0 || !isEmpty(unseen.tags) || unseen.hasText ? [unseen] : []
  })
}

export const isInTrash = ({ parent }: Document, server: Documents): boolean =>
  Boolean(server[parent!]?.deleted_at)
