import { trackMessage } from '#/content-frame/diagnostics/crashReports'
import { OWN_ID_ATTRIBUTE } from '#/content-frame/pictures/pressedImages'
import { findChunkContainerForNode } from '#/content-frame/scrolling/centredElement'
import { isChunkContainer, isVisibleHTMLElement } from '#/foundations/documents/documentPredicates'
import { UNCHUNKED_DOCUMENT_CHUNK_ID } from '#/foundations/documents/documentTypes'

/** Where links inside a document and entries of its table of contents lead. */

/** Settles when the content of the container is there. */
export type ChunkLoader = (container: HTMLElement) => Promise<unknown>

/** The link around an element of the text. */
export function getATagAncestor(element: Element): HTMLAnchorElement | null {
  for (let current: Element | null = element; current; current = current.parentElement) {
    if (current.tagName === 'A') {
      return current as HTMLAnchorElement
    }
    if (current.id === 'document-text-content') {
      return null
    }
  }
  return null
}

export const isExternalLink = (href: string): boolean => /^[a-z][a-z\d+.-]*:/i.test(href)

/** Of the link around an element, if that leads to another place of the document. */
export function getInternalHref(element: Element): string | undefined {
  const href = getATagAncestor(element)?.getAttribute('href')
  return href && !isExternalLink(href) ? href : undefined
}

/** Both paths are those of files in a book; the result starts at the book's root. */
export function resolveRelativePath(baseFilename: string, relativePath: string): string {
  const path = decodeURIComponent(relativePath)
  if (path.startsWith('/')) {
    return path.slice(1)
  }
  const folders = baseFilename.split('/').slice(0, -1)
  if (!/^\.\.?\//.test(path)) {
    return [...folders, path].join('/')
  }
  for (const part of path.split('/')) {
    if (part === '..') {
      folders.pop()
    } else if (part !== '.' && part !== '') {
      folders.push(part)
    }
  }
  return folders.join('/')
}

/** A book that comes file by file, even if it has only one. */
const isBook = (root: HTMLElement): boolean => {
  const container = root.querySelector<HTMLElement>('.qv-chunk-container')
  return Boolean(container) && container!.dataset['chunkId'] !== UNCHUNKED_DOCUMENT_CHUNK_ID
}

export async function getScrollTargetForInternalLink(
  href: string,
  root: HTMLElement,
  loadChunk: ChunkLoader,
  link: Element,
): Promise<HTMLElement | null | undefined> {
  return isBook(root)
    ? findInChunks(href, root, loadChunk, link)
    : findByAttribute(href, root, 'id')
}

export async function getHeadingElement(
  headingReference: string,
  isEpub: boolean,
  root: HTMLElement,
  loadChunk: ChunkLoader,
): Promise<HTMLElement | null | undefined> {
  return isBook(root)
    ? findInChunks(headingReference, root, loadChunk)
    : findByAttribute(headingReference, root, isEpub ? 'data-qv-epub-toc' : 'id')
}

const SHOWN = 'img, svg, video, audio, embed, hr, math'

const isEmpty = (node: Node): boolean =>
  !node.textContent!.trim() &&
  !(node instanceof Element && (node.matches(SHOWN) || node.querySelector(SHOWN)))

/** Within the chunk, what comes after the node, or after the paragraph that holds nothing else. */
function getFollowing({ nextSibling, parentElement }: Node): Node | null {
  const isAlone = parentElement && !isChunkContainer(parentElement) && isEmpty(parentElement)
  return nextSibling ?? (isAlone ? getFollowing(parentElement) : null)
}

/** Books often mark a heading by an empty element before it, which in pages may stand at the end of the last one. */
function toWhatFollows(mark: HTMLElement): HTMLElement {
  let next: Node | null = mark
  while (next && isEmpty(next)) {
    next = getFollowing(next)
  }
  return next instanceof HTMLElement && getComputedStyle(next).display !== 'inline' ? next : mark
}

/** As a browser looks for it: by id, then by name; as it is written, then decoded. */
function findFragment(fragment: string, root: HTMLElement): HTMLElement | undefined {
  const find = (name: string) =>
    root.querySelector<HTMLElement>(
      `[id="${CSS.escape(name)}"], [${OWN_ID_ATTRIBUTE}="${CSS.escape(name)}"]`,
    ) ?? root.querySelector<HTMLElement>(`a[name="${CSS.escape(name)}"]`)
  try {
    const place = find(fragment) ?? find(decodeURIComponent(fragment))
    return place ? toWhatFollows(place) : undefined
  } catch {
    // A lone "%" decodes to nothing.
    return undefined
  }
}

function findByAttribute(
  elementReference: string,
  root: HTMLElement,
  attribute: string,
): HTMLElement | undefined {
  const value = elementReference.replace('#', '')
  const element =
    attribute === 'id'
      ? findFragment(value, root)
      : root.querySelector<HTMLElement>(`[${attribute}="${CSS.escape(value)}"]`)
  if (!element) {
    trackMessage('scrollToHeadingId: No element to scroll to found', {
      elementReference,
      attribute,
    })
  }
  return element ?? undefined
}

async function findInChunks(
  elementReference: string,
  root: HTMLElement,
  loadChunk: ChunkLoader,
  source?: Element,
): Promise<HTMLElement | null | undefined> {
  const [path = '', fragment = ''] = elementReference.split('#')
  const sourceContainer = source && findChunkContainerForNode(source, root)
  if (source && !sourceContainer) {
    trackMessage('Could not find chunk container from source element', { elementReference })
    return undefined
  }
  if (path === '') {
    // The link stands in its chunk, so that one is loaded.
    return sourceContainer && findById(fragment, sourceContainer, elementReference)
  }
  const filename = sourceContainer
    ? resolveRelativePath(sourceContainer.dataset['chunkFilename'] ?? '', path)
    : path
  const container = root.querySelector<HTMLElement>(
    `[data-chunk-filename="${CSS.escape(filename)}"]`,
  )
  if (!container) {
    trackMessage('Could not find chunk container from filename', {
      resolvedChunkFilename: filename,
      headingId: fragment,
      elementReference,
    })
    return undefined
  }
  await loadChunk(container)
  return fragment
    ? (findById(fragment, container, elementReference) ?? container)
    : findScrollTargetInChunkContainer(container)
}

function findById(
  id: string,
  container: HTMLElement,
  elementReference: string,
): HTMLElement | null {
  if (container.id === id) {
    return container
  }
  const element = id && findFragment(id, container)
  if (!element) {
    trackMessage('Could not find element with ID in container', { id, elementReference })
  }
  return element || null
}

export function findScrollTargetInChunkContainer(container: HTMLElement): HTMLElement {
  const target = [...container.children].find(isVisibleHTMLElement)
  if (!target) {
    trackMessage('ScrollingManager: chunk container has no child element to scroll to', {
      dataset: { ...container.dataset },
    })
  }
  return target ?? container
}
