/*
 * Turns the drawn boxes of a formula back into MathML, as a string. `writeKatex` calls itself on
 * the children and picks the element by class; what has no children goes to `writeText`, and a box
 * of no known kind just joins what its children give. Whole signs are looked for first, since
 * their pieces would otherwise be written one by one.
 */
import { sortBy, zip } from 'lodash-es'
import { escapeHtml } from '../pages/escapeHtml'

/** Tall and wide signs are drawn in pieces. */
export const WHOLE_SIGNS = new Map(
  ['⎛(', '⎞)', '⎡[', '⎤]', '⎧{', '⎫}', '–‾', '―‾', '\ue150⏞', '\ue152⏟'].map((it) => [
    it[0],
    it[1]!,
  ]),
)
/** Signs are struck through with another. */
const STRUCK_SIGNS = new Map([
  ['\ue020=', '≠'],
  ['∈/', '∉'],
])
/** Of tall ones that are drawn, only the widths tell them. */
const TALL_SIGNS = new Map([
  ['875', '()'],
  ['667', '[]'],
  ['333', '||'],
  ['556', '‖‖'],
])

/**
 * Reads a formula out of the HTML by which KaTeX draws it. What stands above or below something is in a
 * pile with it, the lowest first.
 */
export function writeKatex(part: Element): string {
  const parts = [...part.children]
  const last = parts.at(-1)
  // A zero-width space left in would come out as a sign of its own, and keep struck signs from
  // being found.
  const text = part.textContent!.replaceAll('\u200b', '')
  const sign = part.matches('.mult') ? readTall(part) : STRUCK_SIGNS.get(text)
  if (sign) {
    return `<mo>${sign}</mo>`
  }
  if (!last) {
    return writeText(part, text)
  }
  if (last.matches('.msupsub')) {
    // The lowest comes first, which is the order `msubsup` wants: index, then exponent. A lone
    // script is an index if the pile has the class for depth below the line.
    const scripts = listPile(last)
    const isBelow = last.firstElementChild?.matches('.vlist-t2')
    const name = scripts.length > 1 ? 'msubsup' : isBelow ? 'msub' : 'msup'
    return `<${name}>${writeRow(parts.slice(0, -1))}${scripts.map((it) => writeRow([it])).join('')}</${name}>`
  }
  if (part.matches('.mfrac')) {
    // One half is piled as 2, line, 1. Two entries mean that no line is drawn, as in binomials.
    const pile = listPile(part)
    const line = pile.length > 2 ? '' : ' linethickness="0"'
    return `<mfrac${line}>${writeRow(pile.slice(-1))}${writeRow(pile.slice(0, 1))}</mfrac>`
  }
  if (part.matches('.sqrt')) {
    // Searched in the last child, as the degree of a root stands before it and may have a pile
    // too.
    const inside = writeRow(listPile(last).slice(0, 1))
    return parts.length > 1
      ? `<mroot>${inside}${writeRow(parts.slice(0, 1))}</mroot>`
      : `<msqrt>${inside}</msqrt>`
  }
  if (part.matches('.mtable')) {
    const columns = parts.filter((it) => it.matches('[class^="col-align"]')).map(listPile)
    // The table is drawn by columns, so they are turned into rows. Shorter columns leave empty
    // cells.
    const rows = zip(...columns).map((row) =>
      row.map((it) => `<mtd>${it ? writeKatex(it) : ''}</mtd>`).join(''),
    )
    return `<mtable>${rows.map((it) => `<mtr>${it}</mtr>`).join('')}</mtable>`
  }
  if (part.matches('.vlist')) {
    // A larger `top` is further down, so this puts the lowest first, whatever the order in the
    // document.
    const pile = sortBy(parts, (it) => -getTop(it))
      .map((it) => ({
        isSmall: it.lastElementChild?.matches('.sizing, .katex-sizing') ?? false,
        row: writeRow([it]),
      }))
      .filter((it) => it.row !== writeRow([]))
    // The first row of full size is the base. For a sum from i=1 to n the pile is i=1, ∑, n, so
    // `at` is 1 and the result a `munderover` with ∑ in front.
    const at = pile.findIndex((it) => !it.isSmall)
    const [below, above] = [pile.slice(0, Math.max(at, 0)), pile.slice(at + 1)]
    const name = `m${below[0] ? 'under' : ''}${above[0] ? 'over' : ''}`
    const rows = at < 0 ? pile : [pile[at]!, ...below, ...above]
    const written = rows.map((it) => it.row).join('')
    return at < 0 || name === 'm' ? written : `<${name}>${written}</${name}>`
  }
  return parts.map(writeKatex).join('')
}

/**
 * Elements such as `mfrac` count their children, so each argument is wrapped, even an empty one.
 */
const writeRow = (parts: Element[]): string => `<mrow>${parts.map(writeKatex).join('')}</mrow>`

const listPile = (part: Element): Element[] => [...(part.querySelector('.vlist')?.children ?? [])]

const getTop = (part: Element): number =>
  Number(/top:\s*([-\d.]+)/.exec(part.getAttribute('style') ?? '')?.[1] ?? 0)

function readTall(part: Element): string | undefined {
  const width = part.querySelector('svg')?.getAttribute('viewBox')?.split(' ')[2]
  const pair = TALL_SIGNS.get(width ?? '')
  // The pair holds the opening sign, then the closing one. Without a known width, the first piece
  // that stands for a whole sign decides.
  return pair
    ? pair[part.closest('.mclose') ? 1 : 0]
    : [...part.textContent!].map((it) => WHOLE_SIGNS.get(it)).find(Boolean)
}

function writeText(part: Element, text: string): string {
  // Between signs, formulas leave room by themselves. A number in brackets stands apart.
  const isWide = /right:\s*[1-9]/.test(part.getAttribute('style') ?? '')
  if (isWide || part.matches('.tag > .strut, .katex-tag > .katex-strut')) {
    return '<mtext>\u00a0</mtext>'
  }
  // A path has no text, so it would otherwise leave nothing.
  if (part.matches('.x-arrow path, .accent-body path')) {
    return '<mo>→</mo>'
  }
  if (part.closest('.text')) {
    return text && `<mtext>${escapeHtml(text)}</mtext>`
  }
  // Signs beside each other can be in one element, as "/2".
  const isSlanted = part.matches('.mathnormal')
  // Slanted letters are single variables, so "ab" becomes two. Upright ones stay together, as
  // "sin" does, and so does "3.14".
  const signs = text.match(isSlanted ? /./gu : /\d[\d.,]*|\p{L}+|./gu) ?? []
  return signs
    .map((it) => {
      const kind = /^\d/.test(it) ? 'mn' : /^\p{L}/u.test(it) ? 'mi' : 'mo'
      // MathML slants an `mi` of one letter by default, but not a longer one.
      const isUpright = kind === 'mi' && !isSlanted && it.length === 1
      return `<${kind}${isUpright ? ' mathvariant="normal"' : ''}>${escapeHtml(it)}</${kind}>`
    })
    .join('')
}
