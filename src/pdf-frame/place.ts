import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { PdfPlace } from '#/foundations/documents/pdfBoxes'
import { gate } from '#/pdf-frame/gate'
import type { PdfOpening } from '#/pdf-frame/messages'
import {
  container,
  eventBus,
  getPageView,
  loadPageView,
  setDocument,
  toShares,
  viewer,
} from '#/pdf-frame/viewer'
import { fitToWidth } from '#/pdf-frame/zoom'

/** Which page is shown: going there, and telling the app. */

/** A scroll this long has a direction; a resting finger trembles less. */
const LEAST_SCROLL = 8
/** How far down the window a place is brought, clear of the bars. */
const SHOWN_AT = 0.3
/** The menu covers what is below this. */
const LOWEST_IN_SIGHT = 0.9

/** Whoever was away for longer may have read on elsewhere. */
const READING_MS = 60_000

let isMovedByReader = false
let usedAt = 0
/** Nobody has read to a page that a search or a link shows, nor to the first when a document is begun anew. */
let isReading = true
/** What the app was told; once the reader was led elsewhere, it may know another. */
let toldPage: number | undefined

const clampPage = (page: number, count = viewer.pagesCount) =>
  Math.min(Math.max(Math.round(page), 1), count)

export async function showFirstPage(
  pdf: PDFDocumentProxy,
  start: PdfOpening['start'],
  rotation: number,
): Promise<void> {
  // The text stands only about where the page begins that it was opened at.
  const pageAtDepth = Math.floor((start.depth ?? 0) * pdf.numPages + 1.1)
  const page = clampPage(start.page ?? pageAtDepth, pdf.numPages)
  // A page that can't be read stays blank; the others still show.
  const pdfPage = await pdf.getPage(page).catch(() => null)
  await setDocument(pdf, async () => {
    const isDrawn = new Promise((resolve) => eventBus.on('pagerendered', resolve, { once: true }))
    if (pdfPage && page > 1) {
      getPageView(page)!.setPdfPage(pdfPage)
    }
    showTurned(page, rotation)
    if (pdfPage) {
      await isDrawn
    }
  })
}

export function setRotation(rotation: number): void {
  if (viewer.pagesRotation !== rotation) {
    showTurned(viewer.currentPageNumber, rotation)
  }
}

/** All pages change their height, so the same offset would show another page. */
function showTurned(page: number, rotation: number): void {
  viewer.pagesRotation = rotation
  fitToWidth(page)
  scrollToPage(page)
}

export async function goToPage(wanted: number, options?: { isReading: boolean }): Promise<void> {
  const page = clampPage(wanted)
  await loadPageView(page)
  scrollToPage(page, options)
}

export async function follow(page: number): Promise<void> {
  if (Date.now() - usedAt > READING_MS) {
    await goToPage(page, { isReading: false })
  }
}

function scrollToPage(page: number, options = { isReading: true }): void {
  isMovedByReader = false
  isReading = options.isReading
  viewer.currentPageNumber = page
  if (page === 1) {
    // With the room for the bar above it.
    container.scrollTop = 0
  }
}

export const turnPage = (step: 1 | -1): Promise<void> => goToPage(viewer.currentPageNumber + step)

export function readOn(): number | undefined {
  isReading = true
  return toldPage === undefined ? viewer.currentPageNumber : undefined
}

export async function showPlace({ page, boxes: [box] }: PdfPlace): Promise<void> {
  const view = await loadPageView(page)
  if (!view || !box) {
    return goToPage(page)
  }
  if (!view.div.isConnected) {
    // Of many thousand pages, the viewer holds one at a time.
    await goToPage(page)
  }
  const sheet = view.div.getBoundingClientRect()
  const shares = toShares(box, view.viewport)
  const top = sheet.top + shares.top * sheet.height
  const left = sheet.left + shares.left * sheet.width
  const right = sheet.left + shares.right * sheet.width
  isMovedByReader = false
  isReading = true
  container.scrollBy(
    right > 0 && left < innerWidth ? 0 : left - innerWidth * SHOWN_AT,
    top >= 0 && top < innerHeight * LOWEST_IN_SIGHT ? 0 : top - innerHeight * SHOWN_AT,
  )
}

/** Keys scroll only what has the focus, and the window itself has nothing to scroll. The Tab key leads back here. */
export function takeKeys(): void {
  container.tabIndex = 0
  addEventListener('focus', () => {
    if (document.activeElement === document.body) {
      container.focus({ preventScroll: true })
    }
  })
}

export function reportPlace(): void {
  const onTouch = (event: Event) => {
    // Who looks for a control by the Tab key passes through the pages.
    if (!(event instanceof KeyboardEvent && event.key === 'Tab')) {
      isMovedByReader = isReading = true
      usedAt = Date.now()
    }
  }
  for (const name of ['touchstart', 'pointerdown', 'wheel', 'keydown']) {
    addEventListener(name, onTouch, { capture: true, passive: true })
  }
  eventBus.on('lookup', () => {
    isMovedByReader = isReading = false
    usedAt = Date.now()
  })
  // Of the pages on the screen, a turned phone may show another one most.
  let width = innerWidth
  addEventListener('resize', () => {
    isReading &&= innerWidth === width
    width = innerWidth
  })
  toldPage = viewer.currentPageNumber
  let shownPage = toldPage
  let top = container.scrollTop
  eventBus.on('updateviewarea', () => {
    const { scrollTop, scrollHeight, clientHeight } = container
    const hasMoved = Math.abs(scrollTop - top) >= LEAST_SCROLL
    if (hasMoved) {
      if (isMovedByReader) {
        void gate.emit('scrolled', scrollTop > top ? 'down' : 'up')
      }
      top = scrollTop
    }
    // Of low pages, such as slides, the last never gets to the top of the window.
    const isAtEnd =
      isMovedByReader &&
      scrollTop > 0 &&
      scrollTop + clientHeight >= scrollHeight - LEAST_SCROLL &&
      viewer.getPageView(viewer.pagesCount - 1).div.isConnected
    const current = isAtEnd ? viewer.pagesCount : viewer.currentPageNumber
    // A page that came by itself is read once the reader moves on it.
    if (!isReading) {
      toldPage = undefined
    } else if (current !== toldPage && (hasMoved || current !== shownPage)) {
      toldPage = current
      void gate.emit('page-changed', current)
    }
    shownPage = current
  })
}
