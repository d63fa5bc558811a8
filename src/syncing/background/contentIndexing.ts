import { ContentParsingStatus } from '#/foundations/documents/documentEnums'
import { shouldIncludeDocumentInSearch } from '#/foundations/documents/shouldIncludeDocumentInSearch'
import { makeLogger } from '#/foundations/logger'
import {
  clearCache as clearChunks,
  queueLoadForChunksFromManifest,
} from '#/syncing/background/chunks/documentChunkLoading'
import { contentStores, type DocumentContentItem } from '#/syncing/background/items/contentStores'
import type { DocumentToIndex } from '#/syncing/foreground/foregroundMethods'
import { ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'
import { foreground } from '#/syncing/gates/foreground'

const logger = makeLogger('contentIndexing')

let hasStarted = false

/**
 * Loads the contents of the whole library, so that it can be read and searched offline. Contents
 * that arrive later, whoever asked for them, are indexed too.
 */
export async function loadDocumentContentInBackground(): Promise<void> {
  const { documentContent } = contentStores
  if (documentContent.hasLoadedAll) {
    return
  }
  await foreground.searchInit()
  if (!hasStarted) {
    hasStarted = true
    documentContent.on(
      ItemStoreEvent.ReceivedFromServer,
      ({ items }: { items: DocumentContentItem[] }) =>
        onDocumentContentsReceived(items).catch((error) => {
          logger.error('Could not index contents', { error: String(error), count: items.length })
        }),
    )
  }
  loadAllContents()
}

function loadAllContents(): void {
  contentStores.documentContent.loadAll().catch((error) => {
    // The next start goes on where this one has stopped.
    logger.warn('Could not load all contents', { error: String(error) })
  })
}

/** The contents come again, for reading offline and for an index that was emptied too. */
export async function clearAllDocumentContentStores(): Promise<void> {
  await Promise.all([contentStores.documentContent.clearCache(), clearChunks()])
  if (hasStarted) {
    loadAllContents()
  }
}

async function onDocumentContentsReceived(items: DocumentContentItem[]): Promise<void> {
  const isChunkingEnabled = await foreground.getIsChunkingEnabled()
  const documentsByParsedId = await foreground.findDocsForParsedDocIds(items.map(({ id }) => id))
  const documents: DocumentToIndex[] = []
  for (const { html, id, manifest, status } of items) {
    const document = documentsByParsedId[id]?.[0]
    if (status !== ContentParsingStatus.Success || !document) {
      continue
    }
    if (!shouldIncludeDocumentInSearch(document)) {
      continue
    }
    documents.push({ ...document, html_content: html })
    if (isChunkingEnabled && manifest) {
      await queueLoadForChunksFromManifest(document.id, manifest)
    }
  }
  if (documents.length > 0) {
    await foreground.searchUpsertDocuments(documents)
  }
}
