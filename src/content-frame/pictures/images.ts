import { IGNORE_CRASH_REPORT_PREFIX } from '#/content-frame/diagnostics/crashReports'
import { classList, isImageElement } from '#/content-frame/dom'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'
import { createRangeOverNode, getCharacterOffset } from '#/content-frame/ranges/ranges'
import { DeferredPromise } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import {
  generateHeaderImageFilterValues,
  generateImageFilterCSS,
} from '#/reading-page/headerStyles'

/** The pictures of the header, and those of the text that could not be loaded. */

const logger = makeLogger('images')

const COMPARED_SIZE = 100
/** Mean squared error up to which two pictures count as the same. */
const LARGEST_DIFFERENCE = 3000
const LARGEST_ICON_SIZE = 64
/** A picture this close to the start of the text is its opening picture. */
const CHARACTERS_BEFORE_OPENING_IMAGE = 300

/** One of the header's pictures that the app doesn't have: it gets a second attempt. */
class HeaderImage {
  loaded = new DeferredPromise<boolean>()
  private errors = 0

  constructor(
    private readonly selector: string,
    private readonly name: string,
  ) {}

  get element(): HTMLImageElement | null {
    return document.querySelector<HTMLImageElement>(this.selector)
  }

  reset(): void {
    this.errors = 0
    this.expect()
  }

  expect(): void {
    this.loaded = new DeferredPromise()
    // Nobody may be waiting when it fails.
    this.loaded.catch(() => {})
    const { element } = this
    if (element?.complete && element.naturalWidth > 0) {
      this.onLoad()
    }
  }

  onLoad(): void {
    if (this.loaded.status === 'pending') {
      this.loaded.resolve(true)
    }
  }

  /** True when the second attempt has failed too. */
  onError(): boolean {
    const { element } = this
    if (element) {
      if (!isBroken(element)) {
        return false
      }
      loadAnonymously(element)
    }
    if (++this.errors < 2) {
      return false
    }
    if (this.loaded.status === 'pending') {
      this.loaded.reject(new Error(`${IGNORE_CRASH_REPORT_PREFIX} ${this.name} didnt load`))
    }
    return true
  }
}

const favicon = new HeaderImage('#favicon-image', 'favicon')
const secondaryImage = new HeaderImage('#secondary-header-image', 'header image')

/** An error may still come from the header before this one, which had other pictures or none. */
const isBroken = (image: HTMLImageElement): boolean =>
  Boolean(image.getAttribute('src')) && image.complete && image.naturalWidth === 0

/** The change makes the browser ask once more, this time without cookies and sender. */
function loadAnonymously(image: HTMLImageElement): void {
  image.crossOrigin = 'anonymous'
  image.referrerPolicy = 'no-referrer'
}

pageWindow.onHeaderImageLoaded = () => {
  const container = document.getElementById('header-image-container')
  container?.classList.remove('transparent')
  computeHeaderImageColorData()
}
pageWindow.onHeaderImageError = () => {
  const image = document.getElementById('header-image')
  if (isImageElement(image) && isBroken(image)) {
    loadAnonymously(image)
  }
}
pageWindow.onFaviconLoaded = () => favicon.onLoad()
pageWindow.onFaviconError = () => {
  if (favicon.onError()) {
    favicon.element!.style.opacity = '0'
  }
}
pageWindow.onSecondaryHeaderImageLoaded = () => {
  secondaryImage.onLoad()
  getSecondaryContainer()?.classList.remove('transparent')
}
pageWindow.onSecondaryHeaderImageError = () => {
  secondaryImage.onError()
}

const getSecondaryContainer = () =>
  document.querySelector<HTMLElement>('.header-secondary-image-container')

/** Called for every document, and again whenever the header was written anew. */
export function setupImages(): void {
  favicon.expect()
  secondaryImage.expect()
  renderSecondaryHeaderIfNecessary()
}

export function destroyImages(): void {
  favicon.reset()
  secondaryImage.reset()
}

/** Shows the document's picture in the header, unless it is an icon or stands there already. */
async function renderSecondaryHeaderIfNecessary(): Promise<void> {
  const container = getSecondaryContainer()
  const image = secondaryImage.element
  if (!container || !image) {
    return
  }
  const hide = () => classList.add(container, 'hidden-image')
  const show = () => classList.remove(container, 'hidden-image')

  const isOwnOrIcon = image.src.includes('corvalen') || image.src === favicon.element?.src
  if (isOwnOrIcon || doesTextContentHaveImageNearBeginning()) {
    hide()
    return
  }
  show()
  try {
    await secondaryImage.loaded
    if (
      isIconSized(image.height, image.width) ||
      isIconSized(image.naturalHeight, image.naturalWidth)
    ) {
      hide()
      return
    }
    if (favicon.element) {
      await favicon.loaded
      if (doImagesLookAlike(favicon.element, image)) {
        hide()
      }
    }
  } catch {
    // A picture that didn't load, or that its site lets nobody look into.
    logger.debug('Images most likely didnt load')
  }
}

const isIconSized = (height: number, width: number) =>
  height <= LARGEST_ICON_SIZE && width <= LARGEST_ICON_SIZE

function doesTextContentHaveImageNearBeginning(): boolean {
  const content = getSkeletonElement('documentTextContent')
  const image = content?.querySelector('img')
  return (
    Boolean(content && image) &&
    getCharacterOffset(createRangeOverNode(image!), content) < CHARACTERS_BEFORE_OPENING_IMAGE
  )
}

function doImagesLookAlike(first: HTMLImageElement, second: HTMLImageElement): boolean {
  const firstPixels = readPixels('imageCompareCanvas1', first)
  const secondPixels = readPixels('imageCompareCanvas2', second)
  return (
    firstPixels !== undefined &&
    secondPixels !== undefined &&
    calculateMSE(firstPixels, secondPixels) < LARGEST_DIFFERENCE
  )
}

export function readPixels(
  canvas: 'imageCompareCanvas1' | 'imageCompareCanvas2',
  image: HTMLImageElement,
): Uint8ClampedArray | undefined {
  // Once a picture that its site lets nobody read is on a canvas, that canvas can never be read again.
  const copy = getSkeletonElement(canvas)?.cloneNode() as HTMLCanvasElement | undefined
  const context = copy?.getContext('2d')
  context?.drawImage(image, 0, 0, COMPARED_SIZE, COMPARED_SIZE)
  return context?.getImageData(0, 0, COMPARED_SIZE, COMPARED_SIZE).data
}

export function calculateMSE(first: Uint8ClampedArray, second: Uint8ClampedArray): number {
  const sum = first.reduce((total, value, index) => total + (value - second[index]!) ** 2, 0)
  return sum / first.length
}

/** Lets the blurred picture behind the header suit the theme, as far as its site lets it be read. */
export function computeHeaderImageColorData(): void {
  const container = document.getElementById('header-image-container')
  const image = document.getElementById('header-image')
  const { theme } = pageWindow
  if (!container || !isImageElement(image) || !image.naturalWidth || !theme) {
    return
  }
  const { saturation, opacity } = generateHeaderImageFilterValues(theme, ...measureColors(image))
  container.style.filter = generateImageFilterCSS(saturation, opacity)
}

/** Spread of the lightness, mean saturation and mean lightness, each from 0 to 1. */
function measureColors(image: HTMLImageElement): [number?, number?, number?] {
  let pixels: Uint8ClampedArray | undefined
  try {
    pixels = readPixels('imageCompareCanvas1', image)
  } catch {
    // Most sites don't let their pictures be read: the header then keeps its plain look.
  }
  if (!pixels) {
    return []
  }
  const count = pixels.length / 4
  let lightnessSum = 0
  let lightnessSquares = 0
  let saturationSum = 0
  for (let index = 0; index < pixels.length; index += 4) {
    const channels = [pixels[index]!, pixels[index + 1]!, pixels[index + 2]!]
    const brightest = Math.max(...channels) / 255
    const darkest = Math.min(...channels) / 255
    const lightness = (brightest + darkest) / 2
    lightnessSum += lightness
    lightnessSquares += lightness ** 2
    saturationSum += brightest === 0 ? 0 : (brightest - darkest) / brightest
  }
  const lightness = lightnessSum / count
  // Half is the most that values from 0 to 1 can deviate.
  const spread = 2 * Math.sqrt(Math.max(0, lightnessSquares / count - lightness ** 2))
  return [spread, saturationSum / count, lightness]
}

pageWindow.reloadImagesThatFailedToLoad = () => {
  const content = getSkeletonElement('documentTextContent')
  if (!content) {
    // The network may be back while the page is still being built.
    return
  }
  const failed = [...document.images].filter(isBroken)
  const ofHeader = failed.filter((image) => !content.contains(image))
  if (ofHeader.length > 0) {
    destroyImages()
    setupImages()
  }
  for (const image of ofHeader) {
    image.removeAttribute('crossorigin')
    image.removeAttribute('referrerpolicy')
    image.style.opacity = ''
  }
  for (const image of failed) {
    const { src } = image
    image.src = ''
    image.src = src
  }
}

/** A drawing without content would keep its place free. */
export function updateAllSVGsOnContentLoad(): void {
  for (const svg of document.querySelectorAll('svg')) {
    if (!svg.firstElementChild) {
      classList.add(svg, 'display-none')
    }
  }
}

export const isURLToImage = (url: string): boolean => /.(jpeg|jpg|gif|png|webp)$/.test(url)

/** Most pages have letters of this size beside them. */
const USUAL_LETTERS = 16

export function sizeSmallPictures(content: Element): void {
  for (const picture of content.querySelectorAll<HTMLElement>('img[data-qv-width]')) {
    picture.style.width = `${Number.parseFloat(picture.dataset['qvWidth']!)}px`
  }
  for (const icon of content.querySelectorAll<HTMLElement>('img[data-qv-icon]')) {
    const height = Number.parseFloat(icon.dataset['qvIcon']!)
    if (height > 0) {
      icon.style.height = `${height / USUAL_LETTERS}em`
    }
  }
}

const linkedPictures = new WeakMap<Element, string>()

/** An image that links to itself opens in the app's viewer instead, as large as it is where the link leads. */
export function unlinkImageLinks(content: Element): void {
  for (const link of content.querySelectorAll('a')) {
    const image = link.querySelector('img')
    if (isURLToImage(link.href) && image) {
      linkedPictures.set(image, link.href)
      link.removeAttribute('href')
    }
  }
}

/** What is read and marked is the image itself, which may be a small copy. */
export const getLinkedPicture = (image: Element): string | undefined => linkedPictures.get(image)
