import { accountWork, followsFromAccountEnd } from '#/foundations/accountWork'
import { ContentParsingStatus } from '#/foundations/documents/documentEnums'
import { shouldIncludeDocumentInSearch } from '#/foundations/documents/shouldIncludeDocumentInSearch'
import { makeLogger } from '#/foundations/logger'
import { networkDetector } from '#/foundations/network/networkDetector'
import {
  clearCache as clearChunks,
  queueLoadForChunksFromManifest,
} from '#/syncing/background/chunks/documentChunkLoading'
import { contentStores, type DocumentContentItem } from '#/syncing/background/items/contentStores'
import type { DocumentToIndex } from '#/syncing/foreground/foregroundMethods'
import { ItemStoreEvent, type LoadedState } from '#/syncing/gates/backgroundPortalEvents'
import { foreground } from '#/syncing/gates/foreground'

/**
 * All contents come from here. Who wants one asks once: it is asked for until it is on the device or
 * the server has refused it, and its arrival is told.
 */

const logger = makeLogger('contentLoading')

const FIRST_PAUSE_MS = 1000
/** Of the pauses before it: nobody waits much longer than the server needs. */
const PAUSE_SHARE = 0.1

const { documentContent } = contentStores

let isLoadingAhead = false

/** Called once, at start-up. Contents that arrive, whoever asked for them, are indexed. */
export function followContents(): void {
  documentContent.on(
    ItemStoreEvent.ReceivedFromServer,
    ({ items }: { items: DocumentContentItem[] }) =>
      onDocumentContentsReceived(items).catch((error) => {
        logger.error('Could not index contents', { error: String(error), count: items.length })
        if (error.name === 'DiskFullError') {
          documentContent.loadAgainWithRoom(items)
          loadMissing(FIRST_PAUSE_MS)
        }
      }),
  )
  networkDetector.on('online', lookForMissingContents)
}

export async function loadDocumentContentByIds(
  ids: string[],
  shouldBypassCache: boolean,
): Promise<Record<string, DocumentContentItem>> {
  const itemsById = await documentContent.loadByIds(ids, shouldBypassCache)
  const { missing } = documentContent.backlog
  if (ids.some((id) => missing.includes(id))) {
    loadMissing(FIRST_PAUSE_MS)
  }
  return itemsById
}

/** Loads the contents of the whole library, so that it can be read and searched offline. */
export async function loadDocumentContentInBackground(): Promise<void> {
  await foreground.searchInit()
  isLoadingAhead = true
  lookForMissingContents()
}

/** For when there may be new ones, or a better chance to get what is missing. */
export function lookForMissingContents(): void {
  if (isLoadingAhead) {
    loadList()
  }
  loadMissing()
}

export async function getLoadedContentState(): Promise<LoadedState> {
  await documentContent.backlog.recall()
  const { hasLoadedAll, hasLoadedAny } = documentContent
  return { hasLoadedAll, hasLoadedAny }
}

/** The contents come again, for reading offline and for an index that was emptied too. */
export async function clearAllDocumentContentStores(): Promise<void> {
  await Promise.all([documentContent.clearCache(), clearChunks()])
  lookForMissingContents()
}

const loadList = repeatUntilDone(async () => {
  await documentContent.loadAll()
  loadMissing()
  return true
})

const loadMissing = repeatUntilDone(async () => {
  const { backlog } = documentContent
  await backlog.recall()
  if (backlog.missing.length === 0) {
    return true
  }
  // Somebody may ask for another one while the database answers.
  const { missing } = backlog
  const documentsByParsedId = await foreground.findDocsForParsedDocIds(missing)
  // Of a document that was deleted meanwhile, the server may have none.
  await documentContent.giveUp(missing.filter((id) => !documentsByParsedId[id]))
  if (backlog.missing.length > 0) {
    await documentContent.loadByIds(backlog.missing, true)
  }
  return backlog.missing.length === 0
})

/**
 * Gives a function that starts the work, and repeats it until it is done: soon at first, then ever
 * less often. To call it again begins anew.
 */
function repeatUntilDone(work: () => Promise<boolean>): (delayMs?: number) => void {
  let waitedMs = 0
  let isRunning = false
  let isWantedAgain = false
  let timer: ReturnType<typeof setTimeout> | undefined

  async function run(): Promise<void> {
    isWantedAgain = isRunning
    // Its end and the connection start it again.
    if (isRunning || !networkDetector.isOnline) {
      return
    }
    isRunning = true
    let isDone = false
    try {
      await accountWork.run(() => documentContent.assertHasRoom())
      isDone = await accountWork.run(work)
    } catch (error) {
      isDone = followsFromAccountEnd(error)
      logger.warn('Could not load all contents', { error: String(error) })
    }
    isRunning = false
    if (isWantedAgain || !isDone) {
      const pauseMs = Math.max(FIRST_PAUSE_MS, waitedMs * PAUSE_SHARE)
      waitedMs += pauseMs
      schedule(pauseMs)
    }
  }

  function schedule(delayMs: number): void {
    clearTimeout(timer)
    timer = setTimeout(run, delayMs)
  }

  return (delayMs = 0) => {
    waitedMs = 0
    schedule(delayMs)
  }
}

async function onDocumentContentsReceived(items: DocumentContentItem[]): Promise<void> {
  const isChunkingEnabled = await foreground.getIsChunkingEnabled()
  const documentsByParsedId = await foreground.findDocsForParsedDocIds(items.map(({ id }) => id))
  const documents: DocumentToIndex[] = []
  for (const { html, id, manifest, status } of items) {
    // The same content can have been saved more than once.
    const saved = documentsByParsedId[id]?.filter(shouldIncludeDocumentInSearch) ?? []
    // Others are of deleted documents, or of some that come later, and then bring their texts along.
    if (status !== ContentParsingStatus.Success || !saved[0]) {
      continue
    }
    documents.push(...saved.map((document) => ({ ...document, html_content: html })))
    if (isChunkingEnabled && manifest) {
      await queueLoadForChunksFromManifest(saved[0].id, manifest)
    }
  }
  if (documents.length > 0) {
    await foreground.searchUpsertDocuments(documents)
  }
}
