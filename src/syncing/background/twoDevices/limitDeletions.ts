import { intersection, keyBy, mapValues, pick, union } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { getRemovedId } from '#/foundations/recordPaths'
import type { DataUpdates, JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { findHeir } from '#/syncing/background/twoDevices/findHeir'
import { findUnseen, isInTrash, type Unseen } from '#/syncing/background/twoDevices/findUnseen'
import { addDocument, asAlive, keepHighlight } from '#/syncing/background/twoDevices/keepHighlight'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { HIGHLIGHTS_MERGED_EVENT_NAME } from '#/syncing/steeringEvents'

type Documents = Record<string, Document>

/** The reverse patch holds what was deleted, unless it was left out to save room. */
export function listRemovedHighlights({ forwardPatch, reversePatch }: DataUpdates): string[] {
  const removed = keyBy(reversePatch, 'path')
  return forwardPatch.flatMap((operation) => {
    const { category = Category.Highlight } = (removed[operation.path]?.value ??
      {}) as Partial<Document>
    return category === Category.Highlight ? (getRemovedId(operation) ?? []) : []
  })
}

/** Those that the server still has, be it in the Trash. Who has deleted the others knew more of them. */
export const findUnseenAtServer = (...args: Parameters<typeof findUnseen>): Unseen[] =>
  findUnseen(...args).filter(
    ({ highlight }) => !highlight.deleted_at || isInTrash(highlight, args[0]),
  )

/**
 * Those that this device has merged into a longer one, which has lost their text meanwhile: another device
 * had made the same merge, and has undone it.
 */
export function findUnmerged({ name, dataUpdates }: UserEvent, server: ServerState): Unseen[] {
  if (name !== HIGHLIGHTS_MERGED_EVENT_NAME || !dataUpdates) {
    return []
  }
  const drawn = readDrawn(dataUpdates)
  return listRemovedHighlights(dataUpdates).flatMap((id) => {
    const highlight = server.documents[id]
    if (highlight?.category !== Category.Highlight || highlight.deleted_at) {
      return []
    }
    const siblings = mapValues(listSiblings(highlight, server), (it) => ({
      ...it,
      ...drawn[it.id],
    }))
    return findHeir(highlight, siblings) ? [] : { highlight, notes: [], tags: {}, hasText: true }
  })
}

/** The text and the place of the highlights that the event itself makes longer, by their ids. */
function readDrawn({ forwardPatch }: DataUpdates): Record<string, Partial<Document>> {
  const drawn: Record<string, Partial<Document>> = {}
  for (const { op, path, value } of forwardPatch) {
    const [, id, field] = /^\/documents\/([^/]+)\/(content|location)$/.exec(path) ?? []
    if (op === 'replace' && id && field) {
      drawn[id] = { ...drawn[id], [field]: value }
    }
  }
  return drawn
}

/** Where the document is in the Trash, what will come back with it. */
function listSiblings({ parent }: Document, server: ServerState): Documents {
  const { children = [], deleted_at } = server.documents[parent!] ?? {}
  return deleted_at ? mapValues(pick(server.documents, children), asAlive) : server.possibleHeirs
}

/** The highlights that stay although this device deletes them: no longer one has taken up their text. */
export const listStaying = (
  unseen: Unseen[],
  { documents, possibleHeirs }: ServerState,
): string[] =>
  unseen
    .filter(
      ({ highlight }) => isInTrash(highlight, documents) || !findHeir(highlight, possibleHeirs),
    )
    .map(({ highlight }) => highlight.id)

/**
 * Takes out the deletions of what stays. What goes with a whole document comes back with it. `deletedCopies`: what this
 * device held of what it has deleted.
 */
export function limitDeletions(
  patch: JsonPatchOperation[],
  server: ServerState,
  unseen: Unseen[],
  deletedCopies: Documents,
): JsonPatchOperation[] {
  const { documents } = server
  const removedIds = new Set(patch.flatMap((it) => getRemovedId(it) ?? []))
  const touched = unseen.filter(
    ({ highlight: { id, parent } }) => removedIds.has(id) && !removedIds.has(parent!),
  )
  const highlightIds = listStaying(touched, server)
  const isNoteInTrash = (id: string) => {
    const highlight = documents[documents[id]?.parent ?? '']
    return highlight && highlightIds.includes(highlight.id) && isInTrash(highlight, documents)
  }
  const notes = intersection(
    [...removedIds],
    highlightIds.flatMap((id) =>
      isInTrash(documents[id]!, documents) ? [] : (documents[id]!.children ?? []),
    ),
  )
  // Written anew, they come back to this device, too. Those that have changed at the server do so anyway.
  const unchanged = notes.flatMap((id) => (documents[id] ? [] : (deletedCopies[id] ?? [])))
  const stayingIds = [
    ...highlightIds,
    ...notes,
    ...[...removedIds].filter(isNoteInTrash),
    ...listMovedAway(removedIds, documents),
  ]
  const limited = patch.filter((it) => !stayingIds.includes(getRemovedId(it) ?? ''))
  return [
    ...server.apply(unlistRemoved(limited, documents)),
    ...touched.flatMap((it) => server.apply(keepHighlight(it, server))),
    ...unchanged.map((it) => addDocument(asAlive(it))),
    ...limited,
  ]
}

/**
 * Notes that hang on a highlight of which this device doesn't know by now. That one outlives its document,
 * and a restore finds it as it is.
 */
const listMovedAway = (removedIds: Set<string>, server: Documents): string[] =>
  [...removedIds].filter((id) => {
    const highlight = server[server[id]?.parent ?? '']
    return (
      highlight &&
      !highlight.deleted_at &&
      !removedIds.has(highlight.id) &&
      removedIds.has(highlight.parent ?? '')
    )
  })

/**
 * A note that was passed on to a longer highlight is listed there, of which this device doesn't know. One in
 * the Trash keeps its list: a large deletion is sent in parts, and a restore brings back all of it.
 */
function unlistRemoved(patch: JsonPatchOperation[], server: Documents): JsonPatchOperation[] {
  const removedIds = new Set(patch.map(getRemovedId))
  const parentIds = union([...removedIds].flatMap((id) => server[id ?? '']?.parent ?? []))
  return parentIds.flatMap((id) => {
    const { children, deleted_at } = server[id] ?? {}
    const remaining = children?.filter((childId) => !removedIds.has(childId))
    return deleted_at || removedIds.has(id) || !remaining || remaining.length === children!.length
      ? []
      : [{ op: 'replace', path: `/documents/${id}/children`, value: remaining }]
  })
}
