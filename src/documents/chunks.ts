import { getDocument } from '#/documents/stateGetters'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { Category, ContentParsingStatus } from '#/foundations/documents/documentEnums'
import {
  type Document,
  type DocumentChunk,
  type DocumentManifest,
  type DocumentSpine,
  UNCHUNKED_DOCUMENT_CHUNK_ID,
  type WebviewDocumentChunk,
} from '#/foundations/documents/documentTypes'
import { type UnpackedDocumentChunk, unpackChunk } from '#/foundations/documents/unpackChunk'
import { makeLogger } from '#/foundations/logger'
import { captureException, captureMessage } from '#/platform/crashReporter'
import { bytesToBase64 } from '#/platform/files/base64'
import { sha256 } from '#/platform/sha256'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'
import { background } from '#/syncing/gates/background'

/**
 * Books that the server has split into chunks, one for each file of the book. A document that is
 * read whole counts as one chunk with an id of its own.
 */

const logger = makeLogger('loadImageDataUrls')

type MaybeDocument = Pick<Document, 'id' | 'category'> | null | undefined

export const getIsChunkingEnabled = (): boolean =>
  globalState.getState().persistent.isChunkingEnabled ?? false

/** Undefined as long as it can't be known: nothing of the document is shown until then. */
export function getIsChunkingEnabledForDoc(
  doc: MaybeDocument,
  state: GlobalState = globalState.getState(),
): boolean | undefined {
  if (!doc) {
    return undefined
  }
  if (doc.category !== Category.EPUB) {
    return false
  }
  const transientData = state.transientDocumentsData[doc.id]
  if (
    !transientData ||
    transientData.contentParsingStatus === ContentParsingStatus.Pending ||
    transientData.contentParsingStatus === ContentParsingStatus.ServerTaskNotStartedYet
  ) {
    return undefined
  }
  if (!transientData.manifest) {
    return false
  }
  return isHarrowin() || (state.persistent.isChunkingEnabled ?? false)
}

export const useIsChunkingEnabledForDoc = (doc: MaybeDocument): boolean | undefined =>
  globalState((state) => getIsChunkingEnabledForDoc(doc, state))

/** Ids of the text chunks in reading order. The keys are numbers written as texts. */
export const documentSpineToArray = (spine: DocumentSpine): string[] =>
  Object.entries(spine)
    .sort(([a], [b]) => Number.parseInt(a, 10) - Number.parseInt(b, 10))
    .map(([, id]) => id)

export function getSpineForDoc(docId: string): string[] {
  const spine = globalState.getState().transientDocumentsData[docId]?.spine
  return spine && getIsChunkingEnabled()
    ? documentSpineToArray(spine)
    : [UNCHUNKED_DOCUMENT_CHUNK_ID]
}

export function makeWebviewChunksFromDocumentChunks(
  chunks: DocumentChunk[] | null | undefined,
  unpackedChunks: Record<string, UnpackedDocumentChunk | undefined> = {},
): WebviewDocumentChunk[] | undefined {
  const countedChunks = chunks?.flatMap((chunk, index) => {
    const { data, filename, html_child_node_count, id, internal_id, type, word_count } = chunk
    if (html_child_node_count === null) {
      captureMessage('generating WebviewDocumentChunk: text chunk has no html_child_node_count', {
        id: internal_id,
        databaseId: id,
        index,
        chunkType: type,
        dataLength: data.length,
      })
      return []
    }
    const content = unpackedChunks[internal_id]?.text ?? null
    return [{ id: internal_id, filename, content, html_child_node_count, word_count }]
  })
  // The page steps from one chapter to the next by these numbers, so none may be missing.
  return countedChunks?.map((chunk, index) => ({ ...chunk, index }))
}

/** The one chunk of a document that is read whole; the page counts its nodes itself. */
export const makeUnchunkedWebviewChunk = (wordCount = 0, html = ''): WebviewDocumentChunk => ({
  id: UNCHUNKED_DOCUMENT_CHUNK_ID,
  index: 0,
  filename: UNCHUNKED_DOCUMENT_CHUNK_ID,
  content: html,
  html_child_node_count: 0,
  word_count: wordCount,
})

/** The chunks of a document without their contents; null when one of them can't be had. */
export async function getAllWebviewChunksForDocId(
  docId: string,
): Promise<WebviewDocumentChunk[] | null> {
  const spine = getSpineForDoc(docId)
  if (spine[0] === UNCHUNKED_DOCUMENT_CHUNK_ID) {
    return [makeUnchunkedWebviewChunk((await getDocument(docId))?.word_count)]
  }
  const { manifest } = globalState.getState().transientDocumentsData[docId]!
  const chunks = await background.loadChunksFromSpineAndManifest(spine, manifest)
  return makeWebviewChunksFromDocumentChunks(chunks) ?? null
}

/** A stored chunk may be damaged. Without a connection it stays, so that the rest of the book opens. */
export async function unpackOrFetchAgain(
  chunk: DocumentChunk,
): Promise<UnpackedDocumentChunk | undefined> {
  const unpacking = unpackChunk(chunk, captureMessage)
  const canBeUnpacked = unpacking.then(
    () => true,
    () => false,
  )
  if (((await canBeUnpacked) && (await isAsStored(chunk))) || !globalState.getState().isOnline) {
    return unpacking
  }
  const fetched = await background.fetchChunkAgain(chunk.id)
  return fetched?.data ? unpackChunk(fetched, captureMessage) : unpacking
}

const isAsStored = async ({ data, data_hash }: DocumentChunk): Promise<boolean> =>
  !data_hash || data_hash === (await sha256(data))

/** Images of a book as data addresses, by their paths; what can't be had is missing from the answer. */
export async function loadImageDataUrls(
  manifest: DocumentManifest,
  imagePaths: string[],
): Promise<Record<string, string> | null> {
  logger.debug(`Requesting ${imagePaths.length} raw image chunks from background.`)
  if (imagePaths.length === 0) {
    return null
  }

  let chunksByFilename: Record<string, DocumentChunk>
  try {
    chunksByFilename = await background.loadChunksByFilenameFromManifest(manifest, imagePaths)
  } catch (error) {
    captureException(new Error('Error fetching raw image chunks via portal gate'), {
      numFiles: imagePaths.length,
      error: String(error),
    })
    return null
  }

  const dataUrls: Record<string, string> = {}
  await Promise.all(
    imagePaths.map(async (absolutePath) => {
      const chunk = chunksByFilename[absolutePath]
      if (!chunk) {
        captureMessage('Chunk not found in map returned from background for path:', {
          absolutePath,
        })
        return
      }
      const dataUrl = await convertImageChunk(chunk, absolutePath)
      if (dataUrl) {
        dataUrls[absolutePath] = dataUrl
      }
    }),
  )
  logger.debug('Foreground image processing completed', {
    requestedFiles: imagePaths.length,
    dataUrlsCreated: Object.keys(dataUrls).length,
  })
  return dataUrls
}

async function convertImageChunk(
  chunk: DocumentChunk,
  absolutePath: string,
): Promise<string | undefined> {
  const chunkId = chunk.internal_id
  try {
    const unpacked = await unpackOrFetchAgain(chunk)
    if (unpacked?.data) {
      return createDataUrl(absolutePath, unpacked.data)
    }
    logger.warn('No image data unpacked for chunk in foreground', {
      absolutePath,
      chunkId,
      chunkType: chunk.type,
      hasFileContent: Boolean(unpacked),
    })
  } catch (error) {
    captureException(new Error('Error processing image chunk in foreground'), {
      absolutePath,
      chunkId,
      error: String(error),
    })
  }
  return undefined
}

const MIME_TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  bmp: 'image/bmp',
  ico: 'image/x-icon',
  tiff: 'image/tiff',
  tif: 'image/tiff',
}

export function createDataUrl(path: string, bytes: Uint8Array): string {
  const extension = path.slice(path.lastIndexOf('.') + 1).toLowerCase()
  const mimeType = MIME_TYPES[extension] ?? 'application/octet-stream'
  return `data:${mimeType};base64,${bytesToBase64(bytes)}`
}
