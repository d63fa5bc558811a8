/*
 * Lays the document out in screen-wide columns through an adopted style sheet, and keeps the size
 * of a page in custom properties on the root element. The sheet is built once and then measured
 * for; the rules take the page's size from those properties alone, so a changed window or margin
 * shows only after another measurement. The text begins FREE_SPACE pixels into the frame, which
 * makes that offset the frame's resting position, and each measurement ends by scrolling back to
 * it.
 */
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'

/** Pixels left free beside the text: a browser can't scroll to what lies before the beginning, as read pages would. */
const FREE_SPACE = 1_000_000

/**
 * Lays the document out in columns as wide as the screen, of which one is a page. It is a sheet of
 * its own, so that the generated styles can change without undoing it.
 */
const RULES = `
html, body {
  overflow: hidden !important;
  /* A swipe turns the page and not the browser's history. */
  touch-action: pan-y;
}
/* Only the browser itself can scroll it, to show something on another page. */
.overflow-hidden-enforcer {
  position: static;
  height: 100vh;
  overflow: hidden;
}
/* Else a page that is dragged at the end of the text would take the space along. */
.overflow-hidden-enforcer::after {
  display: block;
  width: calc(${FREE_SPACE}px + var(--page-width));
  height: 1px;
  margin-top: -1px;
  content: '';
}
.document-root {
  width: var(--page-width);
  height: var(--page-height);
  min-height: 0;
  margin-top: var(--page-top);
  margin-left: ${FREE_SPACE}px;
  column-width: var(--page-width);
  column-gap: 0;
  column-fill: auto;
  orphans: 2;
  widows: 2;
  transition: opacity 0.2s ease;
}
.document-root.is-rtl {
  direction: rtl;
}
/* Only the pages run from there; what is on them stands as in one scroll. */
.document-root.is-rtl > * {
  direction: ltr;
}
.document-root.is-turning {
  transition: opacity 0.2s ease, transform 0.25s ease-out;
}
.bottom-margin, .previous-chunk-arrow-container {
  display: none !important;
}
/* For screen readers only. */
.next-chunk-arrow-container {
  opacity: 0 !important;
}
/* It begins above its page. Any wider, it would count as another one. */
.image-background {
  top: calc(-50px - var(--page-top));
  left: 0;
  width: 100%;
  clip-path: inset(-300px 0);
}
.image-background img {
  height: calc(100% + var(--page-top));
}
.qv-chunk-container {
  min-height: 0 !important;
  height: auto !important;
}
/*
 * A page could end after them, with nothing on it, where a heading has too little room for its text below it, or a last
 * paragraph for the space.
 */
.document-container > :empty, #end-of-content {
  display: none;
}
/* What could be scrolled can't be parted between pages. Mails in their own styling have this class too. */
#edge-glow-mask-container, .document-container, .qv-mobile-web-view, .qv-chunk-container {
  overflow: clip visible !important;
}
/* A closed summary must stay whole: its lines would take up pages without being seen. */
#document-header h1, .summary-container-expanded .summary-container {
  overflow: clip !important;
}
#edge-glow-mask-container {
  mask: none !important;
}
.qv-mobile-web-view pre:not([data-qv-wide]) {
  overflow: visible !important;
  overflow-wrap: anywhere !important;
  white-space: pre-wrap !important;
}
/* In one scroll, a mail that is too wide can be moved sideways. */
.document-content--original-email :not(pre, pre *) {
  white-space: normal !important;
}
.qv-mobile-web-view table:not([data-qv-wide]) {
  overflow: visible !important;
}
.qv-mobile-web-view [data-qv-wide] {
  max-height: calc(var(--page-height) * 0.9);
}
/* Its width must not count, or the tables around it would be as wide. */
.document-content--original-email table[data-qv-wide] {
  display: block !important;
  width: 0 !important;
  min-width: 100% !important;
  overflow: auto !important;
}
[data-qv-tall] {
  height: auto !important;
  max-height: none !important;
  overflow: clip visible !important;
}
[data-qv-tall^='inline-'] {
  display: block !important;
}
.end-of-reading-container {
  margin-bottom: 0;
  break-inside: avoid;
}
h1, h2, h3, h4, h5, h6 {
  break-after: avoid;
  break-inside: avoid;
}
img, svg, video, figure {
  break-inside: avoid;
}`

/**
 * Undefined until the layout is first applied, then kept for good, so that applying it again after
 * a removal needs no new parsing.
 */
let sheet: CSSStyleSheet | undefined

export function applyPagedLayout(): void {
  if (!sheet) {
    sheet = new CSSStyleSheet()
    sheet.replaceSync(RULES)
  }
  // Taking the sheet out before adding it keeps it in the list once and puts it last, where it
  // wins over equally specific rules of the adopted sheets before it.
  document.adoptedStyleSheets = [
    ...document.adoptedStyleSheets.filter((other) => other !== sheet),
    sheet,
  ]
  // Must follow the adoption: only with the rules in force is the frame's content wide enough to
  // be scrolled to FREE_SPACE.
  measurePage()
}

export function removePagedLayout(): void {
  // The custom properties stay on the root element, and the sheets of others keep their order.
  document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet)
}

/** The app's bars cover what is left free above and below the text. */
export function measurePage(): void {
  const { top = 0, bottom = 0 } = pageWindow.safeAreaMargins ?? {}
  const { style } = document.documentElement
  style.setProperty('--page-width', `${innerWidth}px`)
  style.setProperty('--page-top', `${top}px`)
  // With a height of 800 and margins of 50 and 30, a page is 720 high. Margins that aren't given
  // count as 0.
  style.setProperty('--page-height', `${innerHeight - top - bottom}px`)
  undoScroll()
}

/** How far to the right the browser had scrolled. */
export function undoScroll(): number {
  const frame = getSkeletonElement('overflowHiddenEnforcer')
  // Read before the scroll below wipes it out. A scrollLeft of 1,000,390 gives 390, which is one
  // page on a screen of that width; without a frame the result is 0.
  const distance = (frame?.scrollLeft ?? FREE_SPACE) - FREE_SPACE
  frame?.scrollTo(FREE_SPACE, 0)
  return distance
}
