import { pageWindow } from '#/content-frame/pageWindow'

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
.document-root {
  width: var(--page-width);
  height: var(--page-height);
  min-height: 0;
  margin-top: var(--page-top);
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
.document-root.is-turning {
  transition: opacity 0.2s ease, transform 0.25s ease-out;
}
.image-background, .bottom-margin, .page-divider, .absolutely-positioned-content,
.next-chunk-arrow-container, .previous-chunk-arrow-container {
  display: none !important;
}
.qv-chunk-container {
  min-height: 0 !important;
  height: auto !important;
}
/* What could be scrolled can't be parted between pages. */
#edge-glow-mask-container, .document-container, .document-content, .qv-chunk-container {
  overflow: clip visible !important;
}
#edge-glow-mask-container {
  mask: none !important;
}
.document-content pre {
  overflow: visible !important;
  white-space: pre-wrap !important;
}
.document-content table:not([data-qv-wide]) {
  overflow: visible !important;
}
.document-content table[data-qv-wide] {
  max-height: calc(var(--page-height) * 0.9);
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
}
.document-content :is(img, svg, video) {
  max-height: calc(var(--page-height) * 0.9) !important;
}`

let sheet: CSSStyleSheet | undefined

export function applyPagedLayout(): void {
  if (!sheet) {
    sheet = new CSSStyleSheet()
    sheet.replaceSync(RULES)
  }
  document.adoptedStyleSheets = [
    ...document.adoptedStyleSheets.filter((other) => other !== sheet),
    sheet,
  ]
  measurePage()
}

export function removePagedLayout(): void {
  document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet)
}

/** The app's bars cover what is left free above and below the text. */
export function measurePage(): void {
  const { top = 0, bottom = 0 } = pageWindow.safeAreaMargins ?? {}
  const { style } = document.documentElement
  style.setProperty('--page-width', `${innerWidth}px`)
  style.setProperty('--page-top', `${top}px`)
  style.setProperty('--page-height', `${innerHeight - top - bottom}px`)
}
