import type { MessageGate } from '#/content-frame/messages'
import type { PdfPlace } from '#/foundations/documents/pdfBoxes'
import type { FilePiece } from '#/platform/files/types'

/** All that the app and the page of the PDF view say to each other. Pages count from 1. */

export const PDF_PORTAL = 'foreground-pdfFrame'

export interface SelectedText extends PdfPlace {
  text: string
}

export interface DrawnHighlight extends PdfPlace {
  id: string
}

export type Rgb = [number, number, number]

export interface PdfLook {
  isInverted: boolean
  background: Rgb
  highlightColor: Rgb
  /** Clockwise, on top of what each page has itself. */
  rotation: number
}

export interface OutlineEntry {
  title: string
  /** Null when the entry leads to no page. */
  page: number | null
  children: OutlineEntry[]
}

export interface PdfOpening {
  fileSize: number
  look: PdfLook
  /** By its number, else by its share of the whole. */
  start: { page?: number; depth?: number }
}

export interface PdfMethods {
  /** Answers when the first page is drawn; fails when the file is no PDF that can be read. */
  open(opening: PdfOpening): { pageCount: number }
  givePassword(password: string): void
  setLook(look: PdfLook): void
  getOutline(): OutlineEntry[]
  /** As a data address. */
  getThumbnail(page: number, width: number): string
  getPage(): number
  goToPage(page: number, options?: { isReading: boolean }): void
  /** Where another device has read to, unless somebody reads here. */
  follow(page: number): void
  turnPage(step: 1 | -1): void
  /** Gives the page that shows, if the app wasn't told of it. */
  readOn(): number | undefined
  /** Scrolls only when it is out of sight. */
  showPlace(place: PdfPlace): void
  /** In place of those before. */
  setHighlights(highlights: DrawnHighlight[], focusedId: string | null): void
  /** What is selected, page by page; it no longer is afterwards. */
  takeSelection(): SelectedText[]
  find(query: string): void
  findAgain(step: 1 | -1): void
  endFinding(): void
  /** In Base64: what must follow the file's last byte for it to have these highlights. */
  getAnnotationsAppendix(highlights: (PdfPlace & { note?: string })[], color: Rgb): string
}

/** The page names no file: it can read the open one and the engine's, and no more. */
export interface MethodsForPdf {
  readFile(begin: number, end: number): FilePiece
  readEngine(begin: number, end: number): FilePiece
}

export interface Matches {
  count: number
  /** The current one, from 0. */
  index: number
  /** All pages have been searched. */
  isExhaustive: boolean
}

export interface PdfEvents {
  started: undefined
  'password-needed': { wasWrong: boolean }
  /** By reading on or choosing one, not by a search. */
  'page-changed': number
  /** By the reader, not by a call. */
  scrolled: 'up' | 'down'
  /** On nothing in particular, and not to end a selection. */
  tapped: undefined
  'highlight-tapped': string
  'link-tapped': string
  'selection-changed': { exists: boolean }
  'matches-changed': Matches
}

export type AppSidePdfGate = MessageGate<PdfMethods, object, PdfEvents>
export type PageSidePdfGate = MessageGate<MethodsForPdf, PdfEvents, object>
