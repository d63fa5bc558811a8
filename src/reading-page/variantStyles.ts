/*
 * Builds the style blocks for the special forms of the reading page: split into pages, as a
 * digest, as a PDF's cover card or as an original mail. Each builder returns a finished string
 * with the sizes and colours of the moment written into it, so a changed setting needs a new
 * string. getWebviewInnerStyle adds them after the base styles, and where two of them use the same
 * selector with equal weight, the later one wins. The tap sets and the picture height are plain
 * constants beside them.
 */
import { getWebviewHorizontalMarginCss } from '#/reading-page/baseStyles'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import type { Theme } from '#/ui/themes/themes'

/** Tapping one of these is no tap on the page itself. */
export const CLICKABLE_TAGS = new Set(['A', 'FIGURE', 'IMG', 'VIDEO', 'QV-HIGHLIGHT', 'SVG'])
/** Page by page, the margins lie over the text; these can be tapped through them. */
export const CLICKABLE_TAGS_THROUGH_PAGINATION_MARGINS = new Set(['A', 'QV-HIGHLIGHT'])

/** Pixels. */
export const imageMaxHeightWhenPaginationEnabled = 250

/** Rules that must win over a book's own styles get their weight from these. */
export const SPECIFICITY_CLASSES: string[] = [
  'mandatory-styles',
  ...Array.from({ length: 10 }, (_, index) => `specific-${index + 1}`),
]

/** How pages look. The page's script parts the text into them. */
export function getPaginationStyles({
  deviceHeight,
}: Pick<WebviewStyleProps, 'deviceHeight'>): string {
  // Chains twelve classes into one selector, .document-content and the eleven from the list. An
  // element must carry all of them to match, so the content element needs the whole list; dropping
  // one there would switch off every rule below that starts with this selector.
  const content = `.document-content.${SPECIFICITY_CLASSES.join('.')}`
  const height = imageMaxHeightWhenPaginationEnabled
  // Most pictures from an address get a box of exactly 250 pixels, as the upper and lower limits
  // are equal; the marked kinds are spared the lower one. Pictures with their data in the page,
  // and drawings, may instead take half the window, 430 pixels of 860, unless --picture-height is
  // set. With scale-down a small picture is drawn at its own size inside its box and not
  // stretched.
  return `<style id="QVPaginationStyles">
    ::-webkit-scrollbar {
      display: none;
    }
    .document-content {
      padding-bottom: 0px !important;
      margin-bottom: 0px !important;
    }
    /* One that is still loading must not change the pages after it, so it has its height at once. */
    ${content} img:not([src^="data:"]):not([data-original-src]) {
      max-height: ${height}px !important;
      object-fit: scale-down;
    }
    ${content} img:not([src^="data:"]):not([data-original-src], [data-qv-icon], [data-qv-small], [data-qv-drawing], [data-qv-width]) {
      min-height: ${height}px !important;
    }
    ${content} :is(img[src^="data:"], img[data-original-src], svg) {
      max-height: var(--picture-height, ${deviceHeight * 0.5}px) !important;
      object-fit: scale-down;
    }
    ${content} video:not([data-qv-sound]) {
      max-height: ${height}px !important;
      min-height: ${height}px;
    }
    ${content} a:has(img) {
      display: inline-block;
    }
    ${content} div:not(.qv-chunk-container) {
      height: auto !important;
      min-height: auto !important;
    }
    .header-secondary-image-container {
      min-height: 200px;
      max-height: 200px;
    }
  </style>`
}

/**
 * In a digest that is also split into pages, both blocks size the header's image with the same
 * selector. This one is added later, so its limits of 0 and 140 pixels replace the fixed 200.
 */
export function getDigestStyles(horizontalMargin: number, isTablet: boolean): string {
  return `<style>
    .document-content img {
      display: none !important;
    }
    .document-content figure {
      display: none !important;
    }
    .header-secondary-image-container {
      min-height: 0px;
      max-height: 140px;
    }
    ${getWebviewHorizontalMarginCss(horizontalMargin, isTablet, -4)}
  </style>`
}

/** Layers of [y offset, blur, alpha]. */
const FOLD_SHADOW = (
  [
    ['29px', '60px', 0.08],
    ['18.7963px', '35.1389px', 0.0607407],
    ['11.1704px', '19.1111px', 0.0485926],
    ['5.8px', '9.75px', 0.04],
    ['2.36296px', '4.88889px', 0.0314074],
    ['0.537037px', '2.36111px', 0.0192593],
  ] as const
)
  .map(([y, blur, alpha]) => `0px ${y} ${blur} rgba(11, 20, 34, ${alpha})`)
  .join(', ')

/** A card with a folded corner that shows nothing but the header. */
export function getPDFPreviewStyles(theme: Theme): string {
  // The card's background comes from the theme passed in, but the fold and the icon turn dark
  // through the theme--dark class around them, so the two must agree. The shadow text is put
  // together once at import, each layer becoming something like "0px 29px 60px rgba(11, 20, 34,
  // 0.08)", and serves both looks.
  return `<style>
    .pdf-container {
      background: ${theme.pdfDigestBackground};
      position: relative;
      display: flex;
      flex-direction: column;
      justify-content: space-between;
      align-items: center;
      margin-bottom: 40px;
    }
    .pdf-container .header-content h1 {
      font-weight: 700 !important;
      font-size: 48px !important;
      line-height: 100% !important;
      letter-spacing: -0.015em !important;
      -webkit-hyphens: auto;
      -webkit-hyphenate-limit-chars: 10 3 3;
      -webkit-hyphenate-limit-before: 10;
    }
    .overflow-hidden-enforcer {
      width: 100%;
    }
    .header-secondary-image-container {
      display: none;
    }
    .header-container {
      background: none;
      width: 100%;
    }
    .document-container {
      display: none;
    }
    .pdf-fold {
      position: fixed;
      top: -9px;
      right: -10px;
      width: 56px;
      height: 56px;
      background: linear-gradient(180deg, #D2D6DB 24.07%, #FFFFFF 134.26%);
      box-shadow: ${FOLD_SHADOW};
      border-bottom-left-radius: 16px;
    }
    .pdf-fold-black {
      position: absolute;
      top: -23px;
      left: 11px;
      width: 78px;
      height: 69px;
      background: black;
      transform: rotateZ(45deg);
    }
    .theme--dark .pdf-fold {
      background: linear-gradient(180deg, rgba(30, 39, 47, 0.2) 0%, rgba(136, 146, 156, 0.2) 100%), #555F6B;
      box-shadow: ${FOLD_SHADOW};
    }
    .theme--dark .pdf-icon-svg path {
      fill: #6E7883;
    }
  </style>`
}

/** The mail keeps its own layout, but fits the screen. */
export function getOriginalEmailStyles(deviceWidth: number): string {
  // The 20 pixels are the padding of 10 on either side, so a device of 412 leaves 392 for the
  // mail; change them together. Inside the container this pixel limit outweighs the one of 100%,
  // because its selector also holds a class. The list rule sits in :where, which weighs nothing,
  // so a margin from the mail's own styles wins over it.
  return `<style>
    table, tr, tbody {
      width: 100% !important;
    }
    table, tr, td, tbody, pre {
      max-width: 100% !important;
    }
    .document-container :is(div, table, tr, td, tbody, a, hr, pre) {
      max-width: ${deviceWidth - 20}px !important;
    }
    pre {
      display: block;
      overflow-x: scroll !important;
    }
    /* The number stands before the text. Outlook says so in the mail's head, which isn't kept. */
    :where([class^="MsoListParagraph"]) {
      margin-left: 36pt;
    }
    .document-content--original-email {
      padding-left: 10px;
      padding-right: 10px;
      box-sizing: content-box;
    }
  </style>`
}
