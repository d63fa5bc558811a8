/*
 * Puts together small SVG drawings as strings, for writing into a page's HTML as they stand. The
 * icons come from fixed path data, and a lookup by category falls back to the article drawing. The
 * spinner is computed once, while the module loads: twelve spokes are laid out on a circle and
 * then joined with a stepwise rotation, so the order of the constants matters.
 */
import { Category } from '#/foundations/documents/documentEnums'

/** The header's drawings as SVG texts. */

export const PDF_ICON =
  '<svg class="pdf-icon-svg" width="76" height="76" viewBox="0 0 76 76" fill="none">' +
  '<path fill="#F9F9FA" fill-rule="evenodd" d="M18 6h28l16 16v44a4 4 0 0 1-4 4H18a4 4 0 0 1-4-4V10a4 4 0 0 1 4-4Zm26 5v13h13L44 11Z' +
  'M22 38v18h4v-6h3a6 6 0 0 0 0-12h-7Zm4 4h3a2 2 0 0 1 0 4h-3v-4Zm11-4v18h5a6 6 0 0 0 6-6v-6a6 6 0 0 0-6-6h-5Zm4 4h1a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2h-1V42Z' +
  'M51 38v18h4v-7h4v-4h-4v-3h5v-4h-9Z"/></svg>'

/**
 * Filled with `currentColor`, so it follows the text colour around it, whereas the PDF icon keeps
 * its own fill.
 */
export const CHEVRON_ICON =
  '<svg width="9" height="5" viewBox="0 0 9 5" fill="currentColor">' +
  '<path d="M.72.22a.75.75 0 0 1 1.06 0L4.5 2.94 7.22.22a.75.75 0 1 1 1.06 1.06L5.03 4.53a.75.75 0 0 1-1.06 0L.72 1.28a.75.75 0 0 1 0-1.06Z"/></svg>'

/**
 * The path goes into the attribute unescaped, so pass only constants.
 */
const categoryIcon = (path: string) =>
  `<svg width="16" height="16" viewBox="0 0 16 16" fill="none" stroke="currentColor" stroke-width="1.3" stroke-linecap="round" stroke-linejoin="round"><path d="${path}"/></svg>`

const ARTICLE_ICON = categoryIcon(
  'M4 2h8a1.5 1.5 0 0 1 1.5 1.5v9A1.5 1.5 0 0 1 12 14H4a1.5 1.5 0 0 1-1.5-1.5v-9A1.5 1.5 0 0 1 4 2ZM5.5 5.5h5M5.5 8h5M5.5 10.5h3',
)
const ICONS: Partial<Record<Category, string>> = {
  [Category.Email]: categoryIcon(
    'M3 3.5h10A1.5 1.5 0 0 1 14.5 5v6a1.5 1.5 0 0 1-1.5 1.5H3A1.5 1.5 0 0 1 1.5 11V5A1.5 1.5 0 0 1 3 3.5ZM2 5l6 4 6-4',
  ),
  [Category.Tweet]: categoryIcon(
    'M2 12.5c1.4.2 2.7-.1 3.8-.9C3.9 11 2.2 8.7 2.4 4c1.5 1.6 3.2 2.4 5.3 2.5C7.3 4.3 8.7 3 10.3 3c.9 0 1.6.3 2.2 1l1.7-.5-1 1.7c.1 4.5-3 8-7.2 8-1.5 0-2.9-.3-4-.7Z',
  ),
}

/**
 * A category without an entry, such as EPUB, gets the article drawing, so the result is never
 * undefined.
 */
export const getCategoryIcon = (category: Category): string => ICONS[category] ?? ARTICLE_ICON

/**
 * Twelve values: the spoke at twelve o'clock is opaque, the next has 1/12, the last 11/12.
 */
const SPOKE_OPACITIES = [1, ...Array.from({ length: 11 }, (_, index) => (index + 1) / 12)]

/** Clockwise from twelve o'clock: each spoke is a little fainter than the one after it. */
const SPOKES = SPOKE_OPACITIES.map((opacity, index) => {
  // Steps of 30 degrees. The cosine is subtracted because y grows downwards in SVG: index 3 runs
  // from "1800 1200" to "2300 1200", which is three o'clock.
  const angle = (index * Math.PI) / 6
  const at = (radius: number) =>
    `${round(1200 + radius * Math.sin(angle))} ${round(1200 - radius * Math.cos(angle))}`
  // Cuts the leading zero, so 1/12 becomes ".083". That works only below 1, and the opaque spoke
  // needs no attribute.
  const faintness = opacity < 1 ? ` opacity="${String(round(opacity, 3)).slice(1)}"` : ''
  return `<path d="M${at(600)}L${at(1100)}"${faintness}/>`
}).join('')

/**
 * Has to stay a function declaration: SPOKES calls it during loading, before this line is reached,
 * where a const would throw.
 */
function round(value: number, digits = 1): number {
  return Number(value.toFixed(digits))
}

/**
 * Feeds both `keyTimes` and `values`, which must have equally many entries. Step 3 gives the time
 * 0.25 and a turn of 90 degrees.
 */
const STEPS = Array.from({ length: 12 }, (_, index) => index)

/** Shown while a chapter loads. */
export const SpinnerSvg =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2400 2400" width="24" height="24">' +
  `<g stroke-width="200" stroke-linecap="round" stroke="#000" fill="none">${SPOKES}` +
  '<animateTransform attributeName="transform" attributeType="XML" type="rotate" calcMode="discrete" ' +
  `keyTimes="${STEPS.map((step) => round(step / 12, 4)).join(';')}" ` +
  `values="${STEPS.map((step) => `${step * 30} 1199 1199`).join(';')}" ` +
  'dur="0.83333s" begin="0s" repeatCount="indefinite"/></g></svg>'
