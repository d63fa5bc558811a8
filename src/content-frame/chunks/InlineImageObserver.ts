import { trackError, trackMessage } from '#/content-frame/diagnostics/crashReports'
import { portalGate } from '#/content-frame/gate'
import { resolveRelativePath } from '#/content-frame/navigation/internalLinks'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import type { DocumentManifest } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'

/**
 * The images of a book are files inside it, which only the app can read. They are fetched when they
 * come near the screen.
 */

const logger = makeLogger('InlineImageObserver')

const IMAGES = 'img, image'
const ORIGINAL_SOURCE = 'data-original-src'
const XLINK = 'http://www.w3.org/1999/xlink'

const isSvgImage = (image: Element) => image.localName === 'image'

const getSource = (image: Element): string | null =>
  isSvgImage(image)
    ? image.getAttribute('href') ||
      image.getAttributeNS(XLINK, 'href') ||
      image.getAttribute('xlink:href')
    : image.getAttribute('src')

const getOriginalSource = (image: Element): string | null =>
  image.getAttribute(ORIGINAL_SOURCE) || getSource(image)

function setSource(image: Element, source: string): void {
  if (getSource(image) !== source) {
    if (isSvgImage(image)) {
      image.setAttribute('href', source)
      image.setAttributeNS(XLINK, 'xlink:href', source)
    } else {
      image.setAttribute('src', source)
    }
  }
  ;(image as HTMLElement).style.opacity = '1'
}

function removeSource(image: Element): void {
  if (isSvgImage(image)) {
    image.removeAttribute('href')
    image.removeAttributeNS(XLINK, 'href')
    image.removeAttribute('xlink:href')
  } else {
    image.setAttribute('src', '')
  }
}

/**
 * Done while the chunk is still outside the page, so that it asks for none of its images. Each gets
 * its place from the sizes in the manifest, and the text around it doesn't jump later.
 */
export function prepareImageInlining(
  fragment: DocumentFragment,
  manifest: DocumentManifest | undefined,
  chunkFilename: string,
): void {
  if (!manifest) {
    trackMessage('Manifest is required for InlineImageObserver', { chunkFilename })
    return
  }
  const filesByName = new Map(Object.values(manifest).map((file) => [file.filename, file]))
  for (const image of fragment.querySelectorAll<HTMLElement>(IMAGES)) {
    const source = getOriginalSource(image)
    if (!source || source.startsWith('data:')) {
      continue
    }
    if (!image.hasAttribute(ORIGINAL_SOURCE)) {
      image.setAttribute(ORIGINAL_SOURCE, source)
      removeSource(image)
    }
    image.style.opacity = '0'
    image.style.transition = 'opacity 0.1s ease-in-out'

    const path = tryToResolve(chunkFilename, source)
    const { image_width: width, image_height: height } = filesByName.get(path ?? '') ?? {}
    if (!width || !height) {
      continue
    }
    for (const [name, size] of Object.entries({ width, height })) {
      if (!image.hasAttribute(name)) {
        image.setAttribute(name, String(size))
      }
    }
    Object.assign(image.style, {
      height: 'auto',
      maxWidth: '100%',
      aspectRatio: `${width} / ${height}`,
    })
  }
}

function tryToResolve(chunkFilename: string, source: string): string | undefined {
  try {
    return resolveRelativePath(chunkFilename, source)
  } catch {
    // A broken escape in the address: the book has no such file.
    return undefined
  }
}

interface PendingImage {
  image: Element
  originalSource: string
  path: string
}

export class InlineImageObserver {
  private readonly container: HTMLElement
  private readonly manifest: DocumentManifest
  private readonly observer: IntersectionObserver
  /** Data URLs by the sources that the book gives. */
  private readonly processedImages = new Map<string, string>()

  constructor(container: HTMLElement, manifest: DocumentManifest) {
    this.container = container
    this.manifest = manifest
    this.observer = new IntersectionObserver((entries) => this.onIntersection(entries), {
      // In the browser's app the page is a frame, where the margin counts only with this root.
      root: document,
      rootMargin: `${2 * innerHeight}px 0px`,
      threshold: 0.01,
    })
    for (const image of container.querySelectorAll(IMAGES)) {
      this.observer.observe(getBox(image))
    }
  }

  disconnect(): void {
    this.observer.disconnect()
    this.processedImages.clear()
  }

  private async onIntersection(entries: IntersectionObserverEntry[]): Promise<void> {
    const images = entries
      .filter(({ isIntersecting, target }) => isIntersecting && this.container.contains(target))
      .flatMap(({ target }) =>
        target.matches(IMAGES) ? target : [...target.querySelectorAll(IMAGES)],
      )
    if (images.length > 0) {
      await this.loadObservedImages(images)
      pageEventEmitter.emit('chunk-images-loaded')
    }
  }

  private async loadObservedImages(images: Element[]): Promise<void> {
    const pending = images.flatMap((image) => this.settleOrResolve(image) ?? [])
    if (pending.length === 0) {
      return
    }
    const { chunkId } = this.container.dataset
    let dataUrls: Record<string, string> | null
    try {
      dataUrls = await portalGate.methods.loadImagesAsDataUrlsFromManifest(this.manifest, [
        ...new Set(pending.map(({ path }) => path)),
      ])
    } catch (error) {
      trackError(error, {
        message: 'Error fetching/processing image data URLs in InlineImageObserver',
        chunkId,
      })
      for (const { image, originalSource } of pending) {
        this.restore(image, originalSource)
      }
      return
    }
    if (!dataUrls) {
      // They stay observed and are asked for again when they next come near.
      trackMessage('No data URLs returned from fetchAndProcessImageDataUrls', { chunkId })
      return
    }
    for (const { image, originalSource, path } of pending) {
      const dataUrl = dataUrls[path]
      if (!dataUrl) {
        logger.warn('Data URL not found for image after batch processing:', { path })
        this.restore(image, originalSource)
        continue
      }
      this.processedImages.set(originalSource, dataUrl)
      this.finish(image, dataUrl)
    }
  }

  /** Nothing is left to do for images that need no file of the book. */
  private settleOrResolve(image: Element): PendingImage | undefined {
    const originalSource = getOriginalSource(image)
    if (!originalSource) {
      return undefined
    }
    const known = this.processedImages.get(originalSource)
    if (known || /^(data:|https?:\/\/)/.test(originalSource)) {
      this.finish(image, known ?? originalSource)
      return undefined
    }
    const chunkFilename = this.container.dataset['chunkFilename'] ?? ''
    try {
      return { image, originalSource, path: resolveRelativePath(chunkFilename, originalSource) }
    } catch (error) {
      trackError(error, {
        message: 'Error resolving image relative path',
        originalSource,
        chunkFilename,
      })
      this.restore(image, originalSource)
      return undefined
    }
  }

  private restore(image: Element, originalSource: string): void {
    logger.warn(`Restoring original source '${originalSource}' for image element.`)
    this.finish(image, originalSource)
  }

  private finish(image: Element, source: string): void {
    this.observer.unobserve(getBox(image))
    // The chunk may have left the page while the app was answering.
    if (image.isConnected) {
      setSource(image, source)
    }
  }
}

/** An image drawn inside an SVG has no box of its own that could be watched. */
const getBox = (image: Element): Element => image.closest('svg') ?? image
