import { omit } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import { getMemberPath } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { findHeir } from '#/syncing/background/twoDevices/findHeir'
import { isInTrash, type Unseen } from '#/syncing/background/twoDevices/findUnseen'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'

type Documents = Record<string, Document>

/**
 * Keeps what was put on a highlight that another device has deleted: on the longer one that took up its
 * text, else by bringing the highlight back. Where its document is in the Trash, this lists the
 * highlight, so that both come back together.
 */
export function keepHighlight(
  { highlight, notes, tags }: Omit<Unseen, 'hasText'>,
  { documents, possibleHeirs }: Pick<ServerState, 'documents' | 'possibleHeirs'>,
): JsonPatchOperation[] {
  if (isInTrash(highlight, documents)) {
    return listInParent(highlight, documents)
  }
  const heir = findHeir(highlight, possibleHeirs)
  return heir
    ? passOn({ notes, tags }, heir)
    : [...revive(highlight, documents), ...listInParent(highlight, documents)]
}

export const passOn = (
  { notes, tags }: Pick<Unseen, 'notes' | 'tags'>,
  heir: Document,
): JsonPatchOperation[] => [
  ...notes.flatMap((note) => moveNote(note, heir)),
  ...addTags(heir, tags),
]

const moveNote = ({ id }: Document, heir: Document): JsonPatchOperation[] => [
  { op: 'replace', path: `/documents/${id}/parent`, value: heir.id },
  { op: 'add', path: `/documents/${heir.id}/children/-`, value: id },
]

const addTags = (heir: Document, tags: Unseen['tags']): JsonPatchOperation[] =>
  Object.entries(omit(tags, Object.keys(heir.tags ?? {}))).map(([key, value]) => ({
    op: 'add',
    path: getMemberPath(`/documents/${heir.id}/tags`, key),
    value,
  }))

/** With the notes that went with it; one that had moved to another highlight was deleted there. */
const revive = (highlight: Document, server: Documents): JsonPatchOperation[] =>
  [
    highlight,
    ...(highlight.children ?? [])
      .flatMap((id) => server[id] ?? [])
      .filter(({ parent }) => parent === highlight.id),
  ]
    .filter(({ deleted_at }) => deleted_at)
    .map((record) => addDocument(asAlive(record)))

function listInParent({ id, parent: parentId }: Document, server: Documents): JsonPatchOperation[] {
  const parent = server[parentId!]
  return !parent?.children || parent.children.includes(id)
    ? []
    : [{ op: 'add', path: `/documents/${parentId}/children/-`, value: id }]
}

export const asAlive = (record: Document): Document => omit(record, 'deleted_at') as Document

export const addDocument = (document: Document): JsonPatchOperation => ({
  op: 'add',
  path: `/documents/${document.id}`,
  value: document,
})
