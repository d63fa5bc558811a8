import { sortBy } from 'lodash-es'
import { withoutPrefixes } from '../books/markup'
import { escapeHtml } from '../pages/escapeHtml'
import { markBareSources, markSource } from './drawFormulas'
import { markNamedSources } from './markNamedSources'
import { WHOLE_SIGNS, writeKatex } from './writeKatex'

/** Formulas slant such letters by themselves, and nobody searches for them. */
const SLANTED = /[\u{1d434}-\u{1d467}\u{1d6e2}-\u{1d71b}ℎ]/gu
const NAMES: Record<string, string> = { TeXAtom: 'mrow', texatom: 'mrow', mlabeledtr: 'mtr' }

const DRAWN = 'mjx-container, [id^="MathJax-Element-"][id$="-Frame"]'

/**
 * Makes formulas that apps show, search and say of those that only the site's script or styles show. Many sites draw them
 * before anybody asks for the page; the drawings tell what each of their parts is. Tells whether there was any.
 */
export function keepFormulas(content: ParentNode): boolean {
  const formulas = [...content.querySelectorAll(DRAWN)]
  const ids = formulas.map((it) => it.id)
  for (const formula of formulas) {
    const math =
      redraw(formula) ||
      (formula.querySelector('math')?.outerHTML ?? formula.getAttribute('data-mathml'))
    if (math) {
      formula.outerHTML = math
    }
  }
  // An encyclopedia shows a picture of each, and hides the formula.
  const pictured = [...content.querySelectorAll('.mwe-math-element:has(math)')]
  for (const formula of pictured) {
    const math = formula.querySelector('math')!
    if (formula.matches('.mwe-math-element-block, :has(.mwe-math-fallback-image-display)')) {
      math.setAttribute('display', 'block')
    }
    formula.replaceWith(math)
  }
  const piled = [...content.querySelectorAll('.katex:not(:has(math)):has(> .katex-html)')]
  for (const formula of piled) {
    const display = formula.closest('.katex-display') ? ' display="block"' : ''
    const written = writeKatex(formula.querySelector('.katex-html')!)
    formula.outerHTML = `<math${display}>${written}</math>`
  }
  // Drawn for the eye beside the formula itself.
  const drawn = [...content.querySelectorAll('.katex:has(math) > .katex-html')]
  for (const copy of drawn) {
    copy.remove()
  }
  const sources = [...content.querySelectorAll('script[type^="math/tex"]')]
  for (const source of sources) {
    const isBlock = source.getAttribute('type')!.includes('display')
    const formula = source.ownerDocument.createElement('span')
    formula.className = 'math'
    formula.textContent = markSource(source.textContent!, isBlock)
    source.replaceWith(ids.includes(`${source.id}-Frame`) ? '' : formula)
  }
  // Newsletters can leave the drawing to their site's script.
  const undrawn = [...content.querySelectorAll('.latex-rendered[data-attrs]:empty')]
  for (const formula of undrawn) {
    const settings = formula.getAttribute('data-attrs')!
    const source = /"persistentExpression":"((?:[^"\\]|\\.)*)"/.exec(settings)?.[1] ?? ''
    const tex = source.replace(/\\(.)/g, (_, it: string) => (it === 'n' ? ' ' : it))
    formula.textContent = markSource(tex, formula.localName === 'div')
  }
  markNamedSources(content)
  const hasBare = markBareSources(content)
  const prefixed = [...content.querySelectorAll('mml\\:math, m\\:math')]
  for (const formula of prefixed) {
    formula.outerHTML = withoutPrefixes(formula.outerHTML)
  }
  // They say it once more, for programs.
  const annotations = [...content.querySelectorAll('annotation, annotation-xml')]
  for (const annotation of annotations) {
    annotation.remove()
  }
  return (
    hasBare ||
    [formulas, pictured, piled, drawn, sources, undrawn, prefixed, annotations].some(
      (it) => it.length > 0,
    )
  )
}

/** In the formula's own markup. */
function redraw(formula: Element): string {
  orderParts(formula)
  const numbered = formula.querySelectorAll('[data-mml-node="mlabeledtr"], mjx-mlabeledtr')
  const numbers = formula.querySelectorAll('g[data-labels] > g, mjx-labels mjx-mtd')
  for (const [at, number] of numbers.entries()) {
    numbered[at]?.append(number)
  }
  formula.querySelector('mjx-labels')?.remove()
  // A long one is drawn in several parts, between which its line may end.
  const drawings = [
    ...formula.querySelectorAll('[data-mml-node="math"], mjx-math:not(:has(~ * math))'),
  ]
  const display = formula.getAttribute('display') === 'true' ? ' display="block"' : ''
  const written = drawings.map((it) => writeParts([...it.children])).join('')
  return written && `<math${display}>${written}</math>`
}

/** In a drawing made of HTML, what stands above comes first. Brings the parts into the order of the other drawings. */
function orderParts(formula: Element): void {
  for (const root of formula.querySelectorAll('mjx-surd')) {
    root.remove()
  }
  for (const lower of formula.querySelectorAll('mjx-munderover > mjx-box > mjx-munder')) {
    lower.replaceWith(...lower.children)
  }
  for (const above of formula.querySelectorAll('mjx-over, mjx-root')) {
    above.parentElement!.append(above)
  }
  for (const below of formula.querySelectorAll('mjx-script > :last-child')) {
    below.parentElement!.prepend(below)
  }
}

const writeParts = (parts: Element[]): string => parts.map(writePart).join('')

const kindOf = (part: Element): string =>
  part.getAttribute('data-mml-node') ?? /^mjx-(m.+|texatom)$/.exec(part.localName)?.[1] ?? ''

function writePart(part: Element): string {
  const kind = kindOf(part)
  const parts = [...part.children]
  const [first, others] = [parts.slice(0, 1), parts.slice(1)]
  switch (kind) {
    case 'mi':
    case 'mn':
    case 'mo':
    case 'mtext': {
      const signs = readSigns(part)
      const text = signs.replace(SLANTED, (it) => it.normalize('NFKC'))
      const isUpright = kind === 'mi' && text === signs && /^\p{L}$/u.test(text)
      const whole = part.querySelector('svg') ? WHOLE_SIGNS.get(signs[0]) : undefined
      return `<${kind}${isUpright ? ' mathvariant="normal"' : ''}>${escapeHtml(whole ?? text)}</${kind}>`
    }
    case 'mspace':
      return '<mtext>\u00a0</mtext>'
    case 'mfrac':
      return parts.some((it) => it.matches('rect, mjx-frac:not([atop])'))
        ? `<mfrac>${writeParts(parts)}</mfrac>`
        : `<mfrac linethickness="0">${writeParts(parts)}</mfrac>`
    case 'msqrt':
    case 'mroot': {
      const isRootSign = (it: Element) => kindOf(it) === 'mo' && /^[√⎷]/.test(readSigns(it))
      // What stands under it has a group of its own.
      const inside = sortBy(
        parts.filter((it) => !isRootSign(it)),
        (it) => kindOf(it) !== '',
      )
      return `<${kind}>${writeParts(inside)}</${kind}>`
    }
    case 'msubsup':
    case 'munderover':
      return `<${kind}>${writeParts([...first, ...sortBy(others, getHeight)])}</${kind}>`
    case 'mmultiscripts':
      return `<mrow>${parts.map((it) => (kindOf(it) ? writePart(it) : writeBeside(it))).join('')}</mrow>`
    default: {
      const name = NAMES[kind] ?? kind
      return /^m[a-z]+$/.test(name) ? `<${name}>${writeParts(parts)}</${name}>` : writeParts(parts)
    }
  }
}

/** A row of small signs, as before the name of an isotope. */
function writeBeside(row: Element): string {
  const name = getHeight(row) > 0 ? 'msup' : 'msub'
  return `<${name}><mrow></mrow><mrow>${writePart(row)}</mrow></${name}>`
}

const getHeight = (part: Element): number =>
  Number(/^translate\([^\s,]+[\s,]+([-\d.]+)/.exec(part.getAttribute('transform') ?? '')?.[1] ?? 0)

function readSigns(part: Element): string {
  const code = part.getAttribute('data-c') ?? /^mjx-c([\dA-F]+)/.exec(part.className)?.[1]
  return code
    ? String.fromCodePoint(Number.parseInt(code, 16))
    : part.matches('text, mjx-utext')
      ? part.textContent!
      : [...part.children].map(readSigns).join('')
}
