import { FONT_SUBSETS } from '#/foundations/layout/fontSubsets'
import { reloadFailedFonts } from '#/foundations/layout/reloadFailedFonts'
import { BASE_COLORS } from '#/ui/themes/palette'

/** What a browser needs beside the styles of the single components. */

/** The fonts that texts of the app name; a browser loads the ones that are drawn. */
const FILES = {
  Inter: 'Inter-roman.var.woff2',
  'Inter-Regular': 'Inter-roman.var.woff2',
  'Literata-Regular': 'Literata[opsz,wght].woff2',
  'Piazzolla-Regular': 'Piazzolla[opsz,wght].woff2',
  'SourceSerif4Roman-DisplayRegular': 'SourceSerif4Variable-Roman.ttf.woff2',
  'SourceSans3-Regular': 'SourceSans3VF-Roman.ttf.woff2',
  'PublicSansRoman-Regular': 'PublicSans-Regular[wght].ttf',
  'IBMPlexSans-Regular': 'IBMPlexSansVar-Roman.woff2',
  'RobotoMono-Regular': 'RobotoMono-Regular.woff2',
  'AtkinsonHyperlegible-Regular': 'Atkinson-Hyperlegible-Regular-102a.woff2',
  'OpenDyslexic-Regular': 'OpenDyslexic-Regular.woff2',
}

/** For people who go by keyboard. Inside, since lists clip what reaches beyond a row. */
const FOCUS_RING = `outline: 2px solid ${BASE_COLORS.borderFocus}; outline-offset: -2px;`
const FOCUS_STYLES = `
:focus-visible { ${FOCUS_RING} }
input:focus-visible, textarea:focus-visible { outline: none; }
:has(> input[type=checkbox]:focus-visible) { ${FOCUS_RING} outline-offset: 2px; border-radius: 12px; }`

/** Or the browser moves the whole app to bring the field of a rising sheet into view. */
const NO_PAGE_SCROLLING = '#root { overflow: clip; }'

/** A pull or a swipe from the edge is the app's: it neither reloads the page nor leaves it. */
const NO_PAGE_GESTURES = 'html, body { overscroll-behavior: none; }'

/** As on a phone, each paragraph of a text runs in the direction of its own first letter. */
const OWN_DIRECTIONS = '[dir=auto] { unicode-bidi: plaintext; }'

addStyles()

function addStyles() {
  // Tests draw without a page too.
  if (typeof document === 'undefined') {
    return
  }
  const style = document.createElement('style')
  const fontFaces = Object.entries(FILES).flatMap(([family, file]) => [
    fontFace(family, file, ''),
    ...FONT_SUBSETS.map(({ prefix, unicodeRange }) =>
      fontFace(family, `${prefix}${file}`, `unicode-range: ${unicodeRange};`),
    ),
  ])
  style.textContent = [
    ...fontFaces,
    FOCUS_STYLES,
    NO_PAGE_SCROLLING,
    NO_PAGE_GESTURES,
    OWN_DIRECTIONS,
  ].join('\n')
  document.head.append(style)
  reloadFailedFonts()
}

function fontFace(family: string, file: string, range: string): string {
  return `@font-face { font-family: '${family}'; src: url('/fonts/${encodeURI(file)}'); font-weight: 100 900; font-display: swap; ${range} }`
}
