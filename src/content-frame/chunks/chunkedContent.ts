import { ChunkContainer } from '#/content-frame/chunks/chunkContainer'
import { trackMessage } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { pageWindow } from '#/content-frame/pageWindow'
import { updateAllSVGsOnContentLoad } from '#/content-frame/pictures/images'
import { getChunkContainerByChunkId } from '#/content-frame/scrolling/centredElement'
import { delay } from '#/foundations/delay'
import { isChunkContainer } from '#/foundations/documents/documentPredicates'
import type { WebviewChunkSet, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { DeferredPromise } from '#/foundations/errors'
import type { SanitizationOptions } from '#/reading-page/pageInputs'

/**
 * Every document stands in the page as a row of chunk containers; one that isn't split has a single
 * one. The app holds the content: the page asks for a chunk or gives it back, and the app answers
 * with its whole list.
 */

const logger = makeWebviewLogger('chunkedContent')

const STYLE_ELEMENT_ID = 'epub-original-style-tags'
/** Whoever waits for a chunk goes on without it then. */
const LONGEST_WAIT_MS = 15_000
const SLOW_LOADING_MS = 4000

interface ChunkedContent {
  root: HTMLElement
  containers: Map<string, ChunkContainer>
  chunks: WebviewDocumentChunk[]
  ready: DeferredPromise<void>
  /** The last change of which chunks are in the page. */
  lastMove: Promise<unknown>
}

let current: ChunkedContent | undefined
/** Given back to the app, which has not yet taken them. */
const chunksBeingUnloaded = new Set<string>()

function getCurrent(): ChunkedContent {
  if (!current) {
    throw new Error('chunked content was not initialized')
  }
  return current
}

export function initChunkedContent(
  root: HTMLElement,
  { document: chunks, style, manifest }: WebviewChunkSet,
  sanitizationOptions: SanitizationOptions,
): Promise<void> {
  if (current) {
    logger.warn('chunked content already initialized, bailing')
    return current.ready
  }
  injectOriginalStyles(style)
  const containers = chunks.map(
    (chunk, index) => new ChunkContainer(chunk, index, sanitizationOptions, manifest),
  )
  const endOfContent = document.createElement('div')
  endOfContent.id = 'end-of-content'
  root.replaceChildren(...containers.map(({ element }) => element), endOfContent)
  root.classList.add('qv-chunk-containers-root')

  const ready = new DeferredPromise()
  current = {
    root,
    containers: new Map(containers.map((container) => [container.chunkId, container])),
    chunks,
    ready,
    lastMove: Promise.resolve(),
  }
  pageWindow.cc = { ...debugHandles, chunkIdToContainerMap: current.containers }
  logger.debug('initialized chunked content', { chunkIds: [...current.containers.keys()] })
  updateAllSVGsOnContentLoad()

  requestAnimationFrame(() => {
    ready.resolve()
    pageEventEmitter.emit('chunked-content-initialized')
    portalGate.emit('chunked-content-initialized')
  })
  return ready
}

export async function updateChunkedContent(
  chunks: WebviewDocumentChunk[],
  sanitizationOptions: SanitizationOptions,
): Promise<void> {
  if (!current) {
    const problem = 'Race condition: chunked content UPDATE was called before INIT'
    trackMessage(problem, {})
    logger.error(problem)
  }
  await waitForChunkedContentToBeInitialized()
  if (!current) {
    throw new Error('chunked content initialization failed: updateChunkedContent')
  }
  for (const { id, content } of chunks) {
    const container = current.containers.get(id)
    if (!container) {
      throw new Error(`no chunk container: ${id}`)
    }
    container.setContent(content, sanitizationOptions)
  }
  updateAllSVGsOnContentLoad()
}

export function destroyChunkedContent(): void {
  if (!current) {
    logger.warn('no chunked content to destroy, skipping')
    return
  }
  const { containers } = current
  for (const container of containers.values()) {
    container.destroy()
  }
  current = undefined
  chunksBeingUnloaded.clear()
  logger.debug('destroyed chunked content')
  portalGate.emit('chunked-content-destroyed')
}

/** The book's own styles. Every other style element that enters the head is thrown out there. */
function injectOriginalStyles(styles: WebviewChunkSet['style']): void {
  let element = document.getElementById(STYLE_ELEMENT_ID)
  if (!element) {
    element = document.createElement('style')
    element.id = STYLE_ELEMENT_ID
    document.head.append(element)
  }
  element.textContent = styles.map(({ content }) => content ?? '').join('\n')
}

async function waitForChunkedContentToBeInitialized(): Promise<void> {
  if (current) {
    return current.ready
  }
  await new Promise<void>((resolve) => {
    const onInitialized = () => {
      pageEventEmitter.off('chunked-content-initialized', onInitialized)
      resolve()
    }
    pageEventEmitter.on('chunked-content-initialized', onInitialized)
  })
}

/** Asks the app for the chunk; settles when it is there, or known to have nothing to show. */
export async function forceContentLoadForChunk(chunkId: string): Promise<string> {
  if (chunksBeingUnloaded.delete(chunkId)) {
    // The app may hear both at once, and then has nothing to answer.
    pageEventEmitter.emit('chunk-wanted-again', { chunkId })
  }
  const loaded = waitForChunk(chunkId, 'loaded')
  portalGate.emit('chunk-entered-viewing-window', chunkId)
  await loaded
  return chunkId
}

export async function forceContentUnloadForChunk(chunkId: string): Promise<string> {
  chunksBeingUnloaded.add(chunkId)
  const unloaded = waitForChunk(chunkId, 'unloaded')
  portalGate.emit('chunk-exited-viewing-window', chunkId)
  await unloaded
  chunksBeingUnloaded.delete(chunkId)
  return chunkId
}

export const forceContentLoadForContainer = (container: HTMLElement): Promise<string> =>
  forceContentLoadForChunk(container.dataset['chunkId'] ?? '')

async function waitForChunk(chunkId: string, state: 'loaded' | 'unloaded'): Promise<void> {
  const container = current?.containers.get(chunkId)
  if (!container) {
    const problem = current ? 'No container with chunk id' : 'Content is not chunked'
    logger.error(`${problem}, cannot wait for ${state === 'loaded' ? 'load' : 'unload'}`, {
      chunkId,
    })
    return
  }
  const isLoading = state === 'loaded'
  if (container.hasContent === isLoading || (isLoading && container.isKnownToBeEmpty)) {
    return
  }
  await new Promise<void>((resolve) => {
    const eventNames = isLoading
      ? (['chunk-content-loaded', 'chunk-content-empty'] as const)
      : (['chunk-content-unloaded', 'chunk-wanted-again'] as const)
    const finish = () => {
      clearTimeout(timer)
      for (const name of eventNames) {
        pageEventEmitter.off(name, onEvent)
      }
      resolve()
    }
    const onEvent = (event: { chunkId: string }) => {
      if (event.chunkId === chunkId) {
        finish()
      }
    }
    const timer = setTimeout(() => {
      logger.warn(`chunk was not ${state} in time, going on without`, { chunkId })
      finish()
    }, LONGEST_WAIT_MS)
    for (const name of eventNames) {
      pageEventEmitter.on(name, onEvent)
    }
  })
  if (isLoading && pageWindow.isSlowChunkLoadingEnabled) {
    await delay(SLOW_LOADING_MS)
  }
}

/**
 * The chunk and its neighbours are brought into the page, all others leave it. Calls end in the order
 * in which they came, so that the reader arrives where they asked to go last.
 */
export function loadSurroundingChunksAndUnloadAllOthers(
  container: HTMLElement,
  alsoKeep: string[] = [],
): Promise<void> {
  const content = getCurrent()
  const move = content.lastMove.then(() =>
    content === current ? moveLoadedChunks(container, alsoKeep) : undefined,
  )
  // Its caller hears of a failure; the next move doesn't depend on it.
  content.lastMove = move.catch(() => {})
  return move
}

async function moveLoadedChunks(container: HTMLElement, alsoKeep: string[]): Promise<void> {
  const kept = new Set(
    [
      container.previousElementSibling,
      container,
      container.nextElementSibling,
      ...alsoKeep.map((chunkId) => getChunkContainerByChunkId(chunkId)),
    ].filter(isChunkContainer),
  )
  const others = getChunkContainerElements().filter((element) => !kept.has(element))
  const getChunkId = (element: HTMLElement) => element.dataset['chunkId']!
  const isMissing = (element: HTMLElement) =>
    !element.hasChildNodes() || chunksBeingUnloaded.has(getChunkId(element))
  await Promise.all([
    ...[...kept].filter(isMissing).map((element) => forceContentLoadForChunk(getChunkId(element))),
    ...others
      .filter((element) => !isMissing(element))
      .map((element) => forceContentUnloadForChunk(getChunkId(element))),
  ])
}

/** True in the reading page for every document, split or not, as soon as it is laid out. */
export const contentIsChunked = (): boolean => current !== undefined

export const getChunkIdToContainerMap = (): ReadonlyMap<string, ChunkContainer> =>
  getCurrent().containers

/** In reading order. */
export const getChunkContainerElements = (): HTMLElement[] =>
  [...getCurrent().containers.values()].map(({ element }) => element)

/** As they were given when the document was opened. */
export const getAllWebviewDocumentChunks = (): readonly WebviewDocumentChunk[] =>
  getCurrent().chunks

const debugHandles = {
  loadSurroundingChunksAndUnloadAllOthers,
  forceContentUnloadForChunk,
  forceContentLoadForChunk,
  getChunkIdToContainerMap,
}
