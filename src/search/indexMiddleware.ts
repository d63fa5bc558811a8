import { chunk, debounce, groupBy, isEqual } from 'lodash-es'
import type { RxDatabase, RxStorageChangeEvent } from 'rxdb'
import { findDocsForParsedDocIds } from '#/database/documentLookups'
import { getDocuments } from '#/documents/stateGetters'
import { shouldIncludeDocumentInSearch } from '#/foundations/documents/shouldIncludeDocumentInSearch'
import { makeLogger } from '#/foundations/logger'
import { foregroundGate } from '#/foundations/portalGate'
import { onAppStateChange } from '#/platform/appState'
import { documentSearchEngine } from '#/search/documentSearchEngine'
import { type IndexableDocument, transformDocumentForSearch } from '#/search/searchDocument'
import { UnindexedDocuments } from '#/search/unindexedDocuments'
import { background } from '#/syncing/gates/background'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'

const logger = makeLogger('indexMiddleware')

const MAX_QUEUED_CHANGES = 100
const COMMIT_DELAY_MS = 2000

type StoredDocument = IndexableDocument & { _deleted: boolean }

/** At an "insert" the index may lack the document, its text or both. */
export type DocumentChange =
  { doc: IndexableDocument; type: 'insert' | 'update' } | { doc: { id: string }; type: 'remove' }

let queue: DocumentChange[] = []
const unindexed = new UnindexedDocuments()

/** Keeps the index up to date with the library, once that has been loaded. */
export function populateMetadataSearchMiddleware(databaseInstance: RxDatabase): void {
  let isConsuming = false
  foregroundGate.once(BackgroundPortalEvent.PersistentStateLoaded, () => {
    isConsuming = true
    queueLeftOverChanges().catch((error) => {
      logger.error('Could not read what is left to index', { error })
    })
  })
  onAppStateChange((state) => {
    // The app may not come back to it.
    if (state !== 'active') {
      commitWhenQuiet.flush()
    }
  })
  // With the library goes what was still to be indexed of it: the next one can be somebody else's.
  databaseInstance.onClose.push(() => {
    queue = []
  })
  databaseInstance.collections.documents!.eventBulks$.subscribe(({ events }) => {
    if (!isConsuming) {
      return
    }
    for (const event of events as RxStorageChangeEvent<StoredDocument>[]) {
      const type = getTypeOfChange(event.previousDocumentData, event.documentData)
      if (type) {
        queueDocumentChange({ doc: event.documentData as StoredDocument, type })
      }
    }
  })
}

export function getTypeOfChange(
  before: StoredDocument | undefined | null,
  after: StoredDocument,
): DocumentChange['type'] | undefined {
  const isIncluded = isFindable(after)
  if (!isFindable(before)) {
    return isIncluded ? 'insert' : undefined
  }
  if (!isIncluded) {
    return 'remove'
  }
  if (before.parsed_doc_id !== after.parsed_doc_id) {
    return 'insert'
  }
  // Most writes only keep the reading position, and indexing a book's row again takes a while.
  return isEqual(transformDocumentForSearch(before), transformDocumentForSearch(after))
    ? undefined
    : 'update'
}

const isFindable = (stored: StoredDocument | undefined | null): stored is StoredDocument =>
  Boolean(stored && !stored._deleted && shouldIncludeDocumentInSearch(stored))

/** What the last run of the app did not get to. */
async function queueLeftOverChanges(): Promise<void> {
  const ids = await unindexed.readLeftOver()
  for (const id of ids) {
    unindexed.add(id)
  }
  const documents = new Map((await getDocuments(ids)).map((doc) => [doc.id, doc]))
  for (const id of ids) {
    const doc = documents.get(id)
    queue.push(
      doc && shouldIncludeDocumentInSearch(doc)
        ? { doc, type: 'insert' }
        : { doc: { id }, type: 'remove' },
    )
  }
  commitWhenQuiet()
}

export function queueDocumentChange(change: DocumentChange): void {
  unindexed.add(change.doc.id)
  queue.push(change)
  if (queue.length >= MAX_QUEUED_CHANGES) {
    commitQueuedChanges()
  } else {
    commitWhenQuiet()
  }
}

const commitWhenQuiet = debounce(commitQueuedChanges, COMMIT_DELAY_MS)

function commitQueuedChanges(): void {
  const batches = chunk(queue, MAX_QUEUED_CHANGES)
  queue = []
  for (const changes of batches) {
    writeChanges(changes).then(
      () => {
        for (const { doc } of changes) {
          unindexed.remove(doc.id)
        }
      },
      (error) => {
        // The next start tries again.
        logger.error('Could not index changes', {
          count: changes.length,
          error,
        })
      },
    )
  }
}

/** Of several changes to one document only the outcome is written. */
async function writeChanges(changes: DocumentChange[]): Promise<void> {
  const upserted: IndexableDocument[] = []
  const withoutText: IndexableDocument[] = []
  const removedIds: string[] = []
  for (const [id, changesOfDocument] of Object.entries(groupBy(changes, ({ doc }) => doc.id))) {
    const { doc, type } = changesOfDocument.at(-1)!
    if (type === 'remove') {
      removedIds.push(id)
      continue
    }
    upserted.push(doc)
    if (changesOfDocument.some((change) => change.type !== 'update')) {
      withoutText.push(doc)
    }
  }
  // Both take their turns now: after the upsert, a removal would come behind the next batch's insert.
  await Promise.all([
    // A text that came first has brought its document along, as that was then.
    documentSearchEngine.upsertDocuments(upserted, upserted),
    documentSearchEngine.removeDocuments(removedIds),
  ])
  await takeInContents(withoutText)
}

/**
 * The text of a restored document, of a feed item that was moved in, or of a book that another device has just added may
 * be on the device already. The chapters are loaded only for books that are in the library.
 */
async function takeInContents(documents: IndexableDocument[]): Promise<void> {
  if (documents.length === 0) {
    return
  }
  const parsedIds = documents.map(({ parsed_doc_id }) => String(parsed_doc_id))
  const contents = await background.loadDocumentContentByIds(parsedIds, false)
  const currentDocuments = await findDocsForParsedDocIds(parsedIds)
  await documentSearchEngine.upsertDocuments(
    Object.values(contents).flatMap(({ id, html }) =>
      html ? (currentDocuments[id] ?? []).map((doc) => ({ ...doc, html_content: html })) : [],
    ),
  )
  for (const { id, manifest } of Object.values(contents)) {
    const [book] = currentDocuments[id] ?? []
    if (book && manifest) {
      await background.queueLoadForChunksFromManifest(book.id, manifest)
    }
  }
}
