// First: the viewer finds the library among the globals.
import {
  AnnotationEditorType,
  AnnotationMode,
  type PageViewport,
  type PDFDocumentProxy,
} from 'pdfjs-dist/legacy/build/pdf.mjs'
import {
  EventBus,
  PDFFindController,
  PDFLinkService,
  type PDFPageView,
  PDFViewer,
} from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import type { Box } from '#/foundations/documents/pdfBoxes'
import { gate } from '#/pdf-frame/gate'
import type { PdfLook } from '#/pdf-frame/messages'
import { giveTextInOrder } from '#/pdf-frame/readingOrder'

/** The library's viewer, without forms, editors and scripts. */

/** Of one page's picture; beyond it, only the part in view is drawn sharp. */
const MOST_CANVAS_PIXELS = 2 ** 22

class LinkService extends PDFLinkService {
  override get page(): number {
    return super.page
  }

  /** Only a search sets it. */
  override set page(page: number) {
    eventBus.dispatch('lookup', {})
    super.page = page
  }

  /** Only a link of the file does. */
  override goToDestination(destination: string | unknown[]): Promise<void> {
    eventBus.dispatch('lookup', {})
    return super.goToDestination(destination)
  }

  /** The page goes nowhere: the app asks the reader what to do with the address. */
  override addLinkAttributes(link: HTMLAnchorElement, url: string): void {
    link.href = '#'
    link.title = url
    link.onclick = () => {
      void gate.emit('link-tapped', url)
      return false
    }
  }
}

export const container = document.querySelector<HTMLDivElement>('#pages')!
export const eventBus = new EventBus()
const linkService = new LinkService({ eventBus, ignoreDestinationZoom: true })
export const findController = new PDFFindController({ eventBus, linkService })
export const viewer = new PDFViewer({
  container,
  eventBus,
  linkService,
  findController,
  annotationMode: AnnotationMode.ENABLE,
  annotationEditorMode: AnnotationEditorType.DISABLE,
  enableAutoLinking: false,
  removePageBorders: true,
  maxCanvasPixels: MOST_CANVAS_PIXELS,
  // The library's translator would label every page of the file before the first one shows.
  l10n: { pause() {}, resume() {} } as never,
})
linkService.setViewer(viewer)
eventBus.on('pagerender', ({ source }: { source: PDFPageView }) =>
  source.div.setAttribute('aria-label', `Page ${source.id}`),
)
// Else the Tab key would go through the texts of all pages, and take the reader along, before it leads to the menu.
eventBus.on('textlayerrendered', ({ source }: { source: PDFPageView }) => {
  source.textLayer!.div.tabIndex = -1
})

export const getPdf = (): PDFDocumentProxy => viewer.pdfDocument!

/** `arrange` begins once there are pages, before the viewer would draw the first at a size of its own. */
export async function setDocument(pdf: PDFDocumentProxy, arrange: () => Promise<void>) {
  // The viewer would only write a failure of this to the console, and never be ready.
  await Promise.all([giveTextInOrder(pdf), whenSized()])
  const isArranged = new Promise((resolve) => eventBus.on('pagesinit', () => resolve(arrange())))
  linkService.setDocument(pdf)
  viewer.setDocument(pdf)
  await isArranged
}

/** A frame can run before it has been given its place. */
const whenSized = () =>
  new Promise<void>((resolve) => {
    const observer = new ResizeObserver(() => {
      if (container.clientWidth > 0) {
        observer.disconnect()
        resolve()
      }
    })
    observer.observe(container)
  })

export const getPageView = (page: number): PDFPageView | undefined => viewer.getPageView(page - 1)

/** Until a page has been read, the viewer gives it the size of the first. */
export async function loadPageView(page: number): Promise<PDFPageView | undefined> {
  const view = getPageView(page)
  if (view && !view.pdfPage) {
    // A page that can't be read stays blank; the others still show.
    const pdfPage = await getPdf()
      .getPage(page)
      .catch(() => null)
    if (pdfPage && !view.pdfPage) {
      view.setPdfPage(pdfPage)
    }
  }
  return view
}

export function setColors({ isInverted, background, highlightColor }: PdfLook): void {
  const { classList, style } = document.documentElement
  classList.toggle('inverted', isInverted)
  style.setProperty('--background', `rgb(${background})`)
  style.setProperty('--highlight', `rgb(${highlightColor})`)
}

/** Where a box stands on its page as that is shown, in shares of the page's width and height. */
export function toShares(box: Box, viewport: PageViewport): DOMRect {
  const [x1, y1, x2, y2] = viewport.convertToViewportRectangle(box) as Box
  return new DOMRect(
    Math.min(x1, x2) / viewport.width,
    Math.min(y1, y2) / viewport.height,
    Math.abs(x2 - x1) / viewport.width,
    Math.abs(y2 - y1) / viewport.height,
  )
}

export function toPdfPoint({ div, viewport }: PDFPageView, x: number, y: number): [number, number] {
  const { left, top, width, height } = div.getBoundingClientRect()
  return viewport.convertToPdfPoint(
    ((x - left) / width) * viewport.width,
    ((y - top) / height) * viewport.height,
  ) as [number, number]
}

export function getPageViewAround(node: Element): PDFPageView | undefined {
  return getPageView(Number(node.closest<HTMLElement>('.page')?.dataset['pageNumber']))
}
