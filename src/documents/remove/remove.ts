import { difference, map, partition, union } from 'lodash-es'
import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import { stopListeningToDocumentSoon } from '#/documents/reading/stopListeningToDocument'
import { getDocument, getDocuments } from '#/documents/stateGetters'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { ulid } from '#/foundations/ulid'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'
import { asOneAction } from '#/syncing/foreground/runningActions'

const logger = makeLogger('remove')

export type DeleteDocumentsOptions = DatabaseUpdateOptions & { shouldDeleteChildren?: boolean }

/** The user event of the removal itself; undoing it undoes the whole deletion. */
export type DeletionResult = Partial<DatabaseUpdateResult<unknown>>

/**
 * Removes documents and unlinks them from their parents; with their children also what hangs on
 * those (the notes of highlights). All writes share one correlation id, which callers find in their
 * options for writes that follow.
 */
export async function deleteDocuments(
  docs: Document[],
  options: DeleteDocumentsOptions,
): Promise<DeletionResult> {
  if (docs.length === 0) {
    return {}
  }
  options.correlationId ??= ulid()
  return asOneAction(options.correlationId, () => unlinkAndDelete(docs, options))
}

/**
 * The highlights of documents, and the notes of those and of highlights: also one that its highlight doesn't
 * list, since an edit of it was cut short. Until devices have synced, a note may be listed where it no longer
 * hangs; it stays for a highlight that lists it too.
 */
async function listWhatHangsOn(docs: Document[]): Promise<string[]> {
  const { documents } = database.collections
  const childIds = docs.flatMap(({ children }) => children ?? [])
  const goingIds = [...docs.map(({ id }) => id), ...childIds]
  const children = await documents.findByIds(childIds)
  const grandchildren = await documents.findByIds(children.flatMap((it) => it.children ?? []))
  const unlisted = await documents.find({
    selector: { parent: { $in: goingIds }, category: Category.Note },
  })
  const notes = [...children, ...grandchildren, ...unlisted].filter(
    ({ category }) => category === Category.Note,
  )
  const others = await documents.findByIds(
    difference(
      notes.flatMap(({ parent }) => parent ?? []),
      goingIds,
    ),
  )
  const isListedElsewhere = ({ id, parent }: Document) =>
    others.some((it) => it.id === parent && it.children?.includes(id))
  const [staying, going] = partition(notes, isListedElsewhere)
  return difference(union(childIds, map(going, 'id')), map(staying, 'id'))
}

async function unlinkAndDelete(
  docs: Document[],
  { shouldDeleteChildren = false, onSentToServer, ...writeOptions }: DeleteDocumentsOptions,
): Promise<DeletionResult> {
  const { documents } = database.collections

  const ids = new Set(docs.map(({ id }) => id))
  const parentIds = new Set(docs.flatMap(({ parent }) => parent ?? []))
  logger.debug('Deleting multiple documents', { ids: [...ids], shouldDeleteChildren })

  const removedIds = new Set([...ids, ...(shouldDeleteChildren ? await listWhatHangsOn(docs) : [])])
  const [result] = await Promise.all([
    // One write, so that neither a kill nor another device's restore can part them.
    documents.deleteAndModify(
      [...removedIds],
      // A document that goes too keeps its list, for its restore.
      [...parentIds].filter((id) => !removedIds.has(id)),
      (parent) => ({ ...parent, children: parent.children?.filter((id) => !ids.has(id)) }),
      { ...writeOptions, onSentToServer },
    ),
    updateState((state) => {
      const idsInMemory = [...ids].filter((id) => state.transientDocumentsData[id])
      if (idsInMemory.length === 0) {
        throw new CancelStateUpdate()
      }
      for (const id of idsInMemory) {
        delete state.transientDocumentsData[id]
      }
    }, writeOptions),
  ])
  for (const id of ids) {
    stopListeningToDocumentSoon(id)
  }
  return result
}

export function deleteDocument(
  doc: Document,
  options: DeleteDocumentsOptions,
): Promise<DeletionResult> {
  logger.debug('Deleting document', { id: doc.id })
  return deleteDocuments([doc], options)
}

export async function deleteDocumentById(
  docId: string,
  options: DeleteDocumentsOptions,
): Promise<DeletionResult> {
  const doc = await getDocument(docId)
  if (!doc) {
    logger.warn('document to delete does not exist', { docId })
    return { userEvent: undefined }
  }
  return deleteDocument(doc, options)
}

export async function deleteDocumentsById(
  docIds: string[],
  options: DeleteDocumentsOptions,
): Promise<DeletionResult> {
  options.correlationId ??= ulid()
  if (docIds.length === 0) {
    return {}
  }
  const docs = await getDocuments(docIds)
  if (docs.length < new Set(docIds).size) {
    logger.error('some documents to delete do not exist', { docIds })
  }
  return deleteDocuments(docs, options)
}
