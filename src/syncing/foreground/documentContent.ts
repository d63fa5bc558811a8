import { groupBy, isEqual, throttle } from 'lodash-es'
import { database } from '#/database/database'
import {
  ContentParsingStatus,
  ContentRequestLoadingStatus,
} from '#/foundations/documents/documentEnums'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type {
  Document,
  DocumentManifest,
  TransientDocumentData,
} from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { makeLogger } from '#/foundations/logger'
import { foregroundGate } from '#/foundations/portalGate'
import { captureException, captureMessage } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import type { DocumentContentItem } from '#/syncing/background/items/contentStores'
import { holdContents } from '#/syncing/foreground/heldContents'
import { background } from '#/syncing/gates/background'
import { getStorePortalEventName, ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'

const logger = makeLogger('documentContent')

const RUN_INTERVAL_MS = 200

const NO_DOCUMENTS =
  'No documents related to parsed doc ID. Maybe user deleted the doc as the content was loading?'

const RECEIVED_FROM_SERVER = getStorePortalEventName(
  'documentContent',
  ItemStoreEvent.ReceivedFromServer,
)
const CONTENT_EVENT_NAMES = [
  getStorePortalEventName('documentContent', ItemStoreEvent.ReceivedById),
  RECEIVED_FROM_SERVER,
]

/** Waiting for the next run, each with whether it was asked for past the cache. */
let pendingDocuments = new Map<string, boolean>()

/** By document, the parsed one whose content was last asked for. */
const parsedDocIds = new Map<string, string>()

/**
 * Called once, at start-up: contents may come long after they were asked for, and the background may
 * renew those in memory without being asked.
 */
export function followLateContents(): void {
  foregroundGate.on(RECEIVED_FROM_SERVER, ({ items }: { items: DocumentContentItem[] }) => {
    const { transientDocumentsData } = globalState.getState()
    const docIdsInMemory = [...parsedDocIds.keys()].filter((docId) => {
      const status = transientDocumentsData[docId]?.contentRequestLoadingStatus
      return status !== undefined && status !== ContentRequestLoadingStatus.Unloaded
    })
    const docIdsByParsedDocId = groupBy(docIdsInMemory, (docId) => parsedDocIds.get(docId))
    return onDocumentContentItemsLoadedForState(
      items.flatMap((item) => {
        const docIds = docIdsByParsedDocId[item.id]
        return docIds ? [{ item, docIds }] : []
      }),
    )
  })
}

/**
 * Loads the documents' contents into the store. `force` also asks for what is there already, past
 * the cache. Many requests in a short time become few runs.
 */
export async function fetchDocumentContent(docIds: string[], force = false): Promise<void> {
  for (const id of docIds) {
    addToPendingDocuments(id, force)
  }
  await runThrottled()
}

const addToPendingDocuments = (id: string, force: boolean): void => {
  pendingDocuments.set(id, force || pendingDocuments.get(id) === true)
}

const runThrottled = throttle(loadPendingDocuments, RUN_INTERVAL_MS)

/** The server had not finished parsing when it was last asked. */
export const documentShouldForceContentLoad = ({
  transientData,
}: {
  transientData?: TransientDocumentData
}): boolean => transientData !== undefined && isUnfinished(transientData.contentParsingStatus)

const isUnfinished = (status: ContentParsingStatus): boolean =>
  status === ContentParsingStatus.Pending || status === ContentParsingStatus.ServerTaskNotStartedYet

async function loadPendingDocuments(): Promise<void> {
  if (pendingDocuments.size === 0) {
    return
  }
  const requested = pendingDocuments
  const ids = [...requested.keys()]
  pendingDocuments = new Map()

  let documents: Document[]
  try {
    documents = await database.collections.documents.findByIds(ids)
  } catch (error) {
    captureException(error, { ids })
    for (const [id, force] of requested) {
      addToPendingDocuments(id, force)
    }
    return
  }

  // What has no parsed form can't be loaded again, so it is never dropped.
  holdContents(
    documents.filter((doc) => isFirstClassDocument(doc) && doc.parsed_doc_id).map(({ id }) => id),
  )
  const { transientDocumentsData } = globalState.getState()
  const idsToForce = new Map<string, string[]>()
  const idsToLoad = new Map<string, string[]>()
  const selectedIds: string[] = []
  for (const doc of documents) {
    const transientData = transientDocumentsData[doc.id]
    const status = transientData?.contentRequestLoadingStatus
    const isLoading = status === ContentRequestLoadingStatus.Loading
    if (!isFirstClassDocument(doc) || isLoading || !doc.parsed_doc_id) {
      continue
    }
    const isLoaded = status === ContentRequestLoadingStatus.Loaded
    const shouldForce =
      requested.get(doc.id) === true ||
      (isLoaded && documentShouldForceContentLoad({ transientData }))
    if (isLoaded && !shouldForce) {
      continue
    }
    selectedIds.push(doc.id)
    const idsByParsedDocId = shouldForce ? idsToForce : idsToLoad
    const parsedDocId = String(doc.parsed_doc_id)
    parsedDocIds.set(doc.id, parsedDocId)
    idsByParsedDocId.set(parsedDocId, [...(idsByParsedDocId.get(parsedDocId) ?? []), doc.id])
  }
  if (selectedIds.length === 0) {
    return
  }

  setLoadingStatus(selectedIds, () => ContentRequestLoadingStatus.Loading)
  try {
    await Promise.all([
      loadDocumentContentAndAddToState(idsToForce, true),
      loadDocumentContentAndAddToState(idsToLoad, false),
    ])
  } catch (error) {
    setLoadingStatus(selectedIds, getStatusAfterFailure)
    throw error
  }
}

/**
 * The contents arrive as events, page by page, also while the call is still running. What has not
 * arrived by its end won't come: it is marked as failed, so that it can be asked for again.
 */
async function loadDocumentContentAndAddToState(
  docIdsByParsedDocId: Map<string, string[]>,
  shouldBypassCache: boolean,
): Promise<void> {
  if (docIdsByParsedDocId.size === 0) {
    return
  }
  const awaitedIds = new Set(docIdsByParsedDocId.keys())
  const writes: Promise<void>[] = []
  const onItemsReceived = ({ items }: { items: (DocumentContentItem | null)[] }): void => {
    const awaitedItems = items.filter(
      (item): item is DocumentContentItem => item !== null && awaitedIds.delete(item.id),
    )
    writes.push(
      onDocumentContentItemsLoadedForState(
        awaitedItems.map((item) => ({ item, docIds: docIdsByParsedDocId.get(item.id) ?? [] })),
      ),
    )
  }

  for (const eventName of CONTENT_EVENT_NAMES) {
    foregroundGate.on(eventName, onItemsReceived)
  }
  try {
    const itemsById = await background.loadDocumentContentByIds([...awaitedIds], shouldBypassCache)
    // A fetch that another request had begun tells of its items only once.
    onItemsReceived({ items: Object.values(itemsById) })
    await Promise.all(writes)
  } finally {
    for (const eventName of CONTENT_EVENT_NAMES) {
      foregroundGate.off(eventName, onItemsReceived)
    }
  }
  if (awaitedIds.size > 0) {
    logger.warn('Some contents did not arrive', { parsedDocIds: [...awaitedIds] })
    setLoadingStatus(
      [...awaitedIds].flatMap((id) => docIdsByParsedDocId.get(id) ?? []),
      getStatusAfterFailure,
    )
  }
}

async function onDocumentContentItemsLoadedForState(
  loaded: { item: DocumentContentItem; docIds: string[] }[],
): Promise<void> {
  const changes: Record<string, TransientDocumentData> = {}
  const { transientDocumentsData } = globalState.getState()
  for (const { item, docIds } of loaded) {
    // Each was marked as loading, and a deletion takes the mark away.
    const remainingIds = docIds.filter((docId) => transientDocumentsData[docId])
    if (remainingIds.length === 0) {
      logger.error(NO_DOCUMENTS, { parsedDocId: item.id })
      captureMessage(NO_DOCUMENTS, { parsedDocId: item.id })
    }
    for (const docId of remainingIds) {
      const current = transientDocumentsData[docId]!
      const next = addContent(current, item)
      if (!isEqual(current, next)) {
        changes[docId] = next
      }
      if (item.status === ContentParsingStatus.Success && item.manifest) {
        queueChunks(docId, item.manifest)
      }
    }
  }

  await updateTransientDocumentsData(changes, 'document-content-updated')
}

/** Unless parsing went well, the content that is there stays. */
function addContent(
  transientData: TransientDocumentData,
  item: DocumentContentItem,
): TransientDocumentData {
  const next: TransientDocumentData = {
    ...transientData,
    contentRequestLoadingStatus: ContentRequestLoadingStatus.Loaded,
    contentParsingStatus: item.status,
  }
  if (item.status !== ContentParsingStatus.Success) {
    return next
  }
  return {
    ...next,
    content: item.html,
    // The list of all contents comes without word tables.
    tts: item.tts ?? (item.html === transientData.content ? transientData.tts : undefined),
    ttsParsingStatus: item.tts_status ?? next.ttsParsingStatus,
    truncatedPaywallArticle: Boolean(item.truncated_paywall_article),
    spine: item.spine,
    ...(item.manifest && { manifest: item.manifest }),
  }
}

function queueChunks(docId: string, manifest: DocumentManifest): void {
  logger.debug('Document has chunk manifest, queueing load for chunks', {
    chunkCount: Object.keys(manifest).length,
    docId,
  })
  background.queueLoadForChunksFromManifest(docId, manifest).catch((error) => {
    // The book's chunks are then loaded when it is opened.
    logger.warn('Could not queue chunks', { docId, error: String(error) })
  })
}

/** A document stays readable when only a newer version of its content could not be had. */
const getStatusAfterFailure = ({ content }: TransientDocumentData): ContentRequestLoadingStatus =>
  content === undefined ? ContentRequestLoadingStatus.Failed : ContentRequestLoadingStatus.Loaded

function setLoadingStatus(
  docIds: string[],
  getStatus: (transientData: TransientDocumentData) => ContentRequestLoadingStatus,
): void {
  const { transientDocumentsData } = globalState.getState()
  const changes = docIds.map((id) => {
    const transientData = transientDocumentsData[id] ?? createInitialTransientDocumentData()
    return [id, { ...transientData, contentRequestLoadingStatus: getStatus(transientData) }]
  })
  updateTransientDocumentsData(
    Object.fromEntries(changes),
    'document-content-loading-status-updated',
  )
}

async function updateTransientDocumentsData(
  changes: Record<string, TransientDocumentData>,
  eventName: string,
): Promise<void> {
  if (Object.keys(changes).length === 0) {
    return
  }
  await updateState((state) => void Object.assign(state.transientDocumentsData, changes), {
    eventName,
    shouldCreateUserEvent: false,
    isUndoable: false,
    userInteraction: null,
  })
}
