/*
 * Keeps one element in the page for each chunk and swaps the nodes inside it, while the element
 * itself stays the same for as long as the container lives. The constructor and setContent both
 * end in a load, which sanitizes the HTML and puts it in, or in a clear, which takes the nodes out
 * and holds the height. The raw content and the options of the last load are remembered, and a
 * later call that brings the same ones rebuilds nothing. Each outcome goes out as a page event
 * with the chunk's id, and the code in chunkedContent that waits for a chunk listens for these.
 */
import { isEqual } from 'lodash-es'
import {
  InlineImageObserver,
  prepareImageInlining,
} from '#/content-frame/chunks/InlineImageObserver'
import { trackMessage } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { parseInertHtml } from '#/content-frame/dom'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { getNumberOfNodesIfDocumentWasUntouched } from '#/content-frame/positions/serializedPositions'
import { Category } from '#/foundations/documents/documentEnums'
import {
  type DocumentManifest,
  UNCHUNKED_DOCUMENT_CHUNK_ID,
  type WebviewDocumentChunk,
} from '#/foundations/documents/documentTypes'
import type { SanitizationOptions } from '#/reading-page/pageInputs'
import { qvSanitizeHtml } from '#/reading-page/sanitizer'

const logger = makeWebviewLogger('chunkContainer')

/** The place of one chunk in the page, with or without its content. */
export class ChunkContainer {
  readonly chunkId: string
  readonly element: HTMLElement
  hasContent = false
  /** The chunk was given, but has nothing to show. */
  isKnownToBeEmpty = false

  /**
   * As the app gave it, before the body is cut out and sanitized, so that setContent can compare
   * it with what comes next.
   */
  private content: string | null = null
  private sanitizationOptions: SanitizationOptions
  private readonly childNodeCount: number
  private readonly manifest: DocumentManifest | undefined
  private inlineImageObserver: InlineImageObserver | undefined
  private otherLook: HTMLElement | undefined

  constructor(
    { id, filename, content, html_child_node_count }: WebviewDocumentChunk,
    index: number,
    sanitizationOptions: SanitizationOptions,
    manifest: DocumentManifest | undefined,
  ) {
    this.chunkId = id
    this.childNodeCount = html_child_node_count
    this.sanitizationOptions = sanitizationOptions
    this.manifest = manifest

    this.element = document.createElement('div')
    this.element.className = 'qv-chunk-container'
    Object.assign(this.element.dataset, {
      chunkId: id,
      chunkIndex: index,
      chunkChildNodeCount: html_child_node_count,
      chunkFilename: filename,
    })
    if (sanitizationOptions.category === Category.EPUB && !this.isSingleChunkFullContentContainer) {
      // The table of contents may name the whole file.
      this.element.dataset['qvEpubToc'] = filename
    }
    if (content) {
      this.load(content)
    } else {
      // Nothing was loaded yet, so this gives the new element the height of the window.
      this.clear()
      // In a split document, missing content only means that it wasn't given yet. A document in
      // one piece has nothing more to come, and whoever waits for it can go on at once.
      this.isKnownToBeEmpty = this.isSingleChunkFullContentContainer
    }
  }

  get isSingleChunkFullContentContainer(): boolean {
    return this.chunkId === UNCHUNKED_DOCUMENT_CHUNK_ID
  }

  /** Says each time what the container holds now, also when nothing had to change. */
  setContent(content: string | null, sanitizationOptions: SanitizationOptions): void {
    if (!content) {
      if (this.hasContent) {
        this.clear()
      } else {
        this.announceUnloaded()
      }
      this.isKnownToBeEmpty = this.isSingleChunkFullContentContainer
      return
    }
    // The app answers with its whole list, so a chunk comes by here also when only another one
    // changed. Loading it again would replace its nodes and fetch its images anew. The options are
    // compared by value, as they may be a new object with the same settings.
    const isCurrent =
      this.hasContent &&
      content === this.content &&
      isEqual(sanitizationOptions, this.sanitizationOptions)
    if (isCurrent) {
      this.announceLoaded({ isNew: false })
      return
    }
    // Must come before the load, which reads the options from this field.
    this.sanitizationOptions = sanitizationOptions
    this.load(content)
  }

  /** Of a mail: the text as the look that it doesn't have now would show it, outside the page. */
  getOtherLook(): HTMLElement {
    const { category, isOriginalEmailView } = this.sanitizationOptions
    // Made on the first call and kept until the next load or clear. Callers share the one element,
    // so a change to it is seen by the next caller.
    this.otherLook ??= makeInertElement(
      qvSanitizeHtml(this.content ?? '', category, !isOriginalEmailView),
    )
    return this.otherLook
  }

  destroy(): void {
    this.clear()
  }

  private load(content: string): void {
    const isWhole = this.isSingleChunkFullContentContainer
    const html = isWhole ? content : extractHtmlBodyContent(content)
    if (html === null) {
      trackMessage('chunk HTML has no <body>, cannot load into chunk', {
        contentLength: content.length,
        chunkId: this.chunkId,
      })
      // Ends the wait of whoever asked for this chunk, who would otherwise go on only when the
      // time runs out.
      this.announceEmpty()
      return
    }
    const { category, isOriginalEmailView, showEnhancedYouTubeTranscript } =
      this.sanitizationOptions
    // Nodes in a template belong to a document that loads nothing. In a plain element of the page,
    // images would be requested as soon as the HTML is set, even before it is attached.
    const template = document.createElement('template')
    template.innerHTML = qvSanitizeHtml(
      html,
      category,
      isOriginalEmailView,
      showEnhancedYouTubeTranscript,
    )
    if (!isWhole) {
      prepareImageInlining(
        template.content,
        this.manifest,
        this.element.dataset['chunkFilename'] ?? '',
      )
    }
    this.element.replaceChildren(template.content)
    this.content = content
    this.otherLook = undefined
    this.checkNodeCount()

    // The body tag itself is dropped, so the container takes over its id, which links may point
    // to, and its text direction.
    for (const name of isWhole ? [] : ['id', 'dir']) {
      const value = readBodyAttribute(content, name)
      if (value) {
        this.element.setAttribute(name, value)
      }
    }
    // The old observer still watches nodes that were just replaced. The new one looks for its
    // images when it is made, so the new nodes must already be in place.
    this.inlineImageObserver?.disconnect()
    if (!isWhole && this.manifest) {
      this.inlineImageObserver = new InlineImageObserver(this.element, this.manifest)
    }
    // Lifts the fixed height that clear() has set, or the text would not decide the height.
    this.element.style.height = ''
    this.hasContent = true
    this.isKnownToBeEmpty = false
    logger.debug('loaded content into element', {
      chunkId: this.chunkId,
      contentLength: content.length,
    })
    this.announceLoaded({ isNew: true })
  }

  /** Positions are counted with these numbers, also while the chunk is not in the page. */
  private checkNodeCount(): void {
    const count = getNumberOfNodesIfDocumentWasUntouched([...this.element.childNodes])
    // A document in one piece takes the number counted here. A split one keeps the server's
    // number, and a difference is only reported.
    if (this.isSingleChunkFullContentContainer) {
      this.element.dataset['chunkChildNodeCount'] = String(count)
    } else if (count !== this.childNodeCount) {
      trackMessage('Client computed child node count not equal to server side count', {
        clientComputedNodeCount: count,
        serverComputedNodeCount: this.childNodeCount,
        chunkId: this.chunkId,
        chunkIndex: this.element.dataset['chunkIndex'],
      })
    }
  }

  /** Keeps the height, so that the chunks after it don't jump. */
  private clear(): void {
    // Measured before the nodes go, as the element would shrink without them. A loaded chunk 2400
    // pixels high keeps 2400; one without content gets the height of the window, say 800.
    const height = this.hasContent ? this.element.getBoundingClientRect().height : innerHeight
    this.inlineImageObserver?.disconnect()
    this.inlineImageObserver = undefined
    this.element.replaceChildren()
    this.element.style.height = `${height}px`
    this.content = null
    this.otherLook = undefined
    this.hasContent = false
    this.announceUnloaded()
  }

  private announceLoaded({ isNew }: { isNew: boolean }): void {
    const { chunkId, element: container } = this
    pageEventEmitter.emit('chunk-content-loaded', { chunkId, container, isNew })
  }

  private announceUnloaded(): void {
    const { chunkId, element: container } = this
    pageEventEmitter.emit('chunk-content-unloaded', { chunkId, container })
  }

  private announceEmpty(): void {
    this.isKnownToBeEmpty = true
    pageEventEmitter.emit('chunk-content-empty', { chunkId: this.chunkId })
  }
}

function makeInertElement(html: string): HTMLElement {
  const fragment = parseInertHtml(html)
  // Made by the fragment's own document: an element of the page's document would adopt the nodes
  // on append, and their images could start to load.
  const element = fragment.ownerDocument.createElement('div')
  element.append(fragment)
  return element
}

function readBodyAttribute(html: string, name: string): string | undefined {
  // The space before the name keeps "data-id" from passing for "id". With class="a" dir='rtl' and
  // the name "dir", the second group holds "rtl" and the first is undefined. Values without quotes
  // aren't found.
  const found = new RegExp(`<body(?:\\s[^>]*)?\\s${name}=(?:"([^"]*)"|'([^']*)')`, 'i').exec(html)
  return found?.[1] ?? found?.[2]
}

/** Null when the file has no body, or nothing in it. */
export function extractHtmlBodyContent(html: string): string | null {
  // The body may run over many lines and ends at the first closing tag. A self-closed body doesn't
  // match, and an empty one gives an empty string, which becomes null; a lone line break still
  // counts as content.
  return /<body(?:\s+[^>]*[^/>])?>(.*?)<\/body\s*>/is.exec(html)?.[1] || null
}
