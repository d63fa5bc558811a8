import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import { MACROS, type Macros, writeTex } from './writeTex'

/** Neither words nor prices, as in "$5 and $6", or "$$" for a restaurant. */
const FORMULA = String.raw`(?=[^$]*[\\^_]|(?![^$]*(?:\p{Ll}{3}|\s\p{Ll}{2}\s))[^$]*[\p{L}\d])`
const USUAL = [
  String.raw`(?<!\\)\\\((?<inLine>(?:(?!\\\().)+?)\\\)`,
  String.raw`(?<!\\)\\\[(?<block>(?:(?!(?<!\\)\\\[).)+?)\\\]`,
  String.raw`(?<![\\$])\$\$${FORMULA}(?<dollars>[^$]+)\$\$(?!\$)`,
  String.raw`(?<table>\\begin\{(?<name>[a-z]+\*?)\}(?:(?!\\begin\{\k<name>\}).)+?\\end\{\k<name>\})`,
]
const DOLLAR = String.raw`(?<![\\$\p{L}\d])\$(?!\s[^\\^_$]*\$|[^\\^_$]*\s\$)${FORMULA}(?<dollar>(?:\\.|[^$\\])+)\$(?![$\d])`

/** By which scripts find a formula in a text. */
const USUAL_MARKS = new RegExp(USUAL.join('|'), 'gsu')
const ALL_MARKS = new RegExp([...USUAL, DOLLAR].join('|'), 'gsu')
/** In the settings of such a script. */
const DOLLAR_SETTING = /(['"])\$\1\s*,\s*(['"])\$\2|left['"]?\s*:\s*(['"])\$\3/

const NAMED = '.math, math-renderer, .latex-rendered'
const BARE_SOURCE = /\\[a-z]+|[\^_]\S/i
const OTHER_SIGNS = 'code, kbd, math, pre, samp, script, style, svg, textarea'
const LINE_BREAK = '\u2028'

/** Those that the scripts of a page look for; nothing where it has no formulas. */
export function findMarks(page: ParentNode): RegExp | undefined {
  const scripts = [...page.querySelectorAll('script, link[href]')]
    .map((it) => `${it.getAttribute('src') ?? it.getAttribute('href')} ${it.textContent}`)
    .join('\n')
  if (/mathjax|katex/i.test(scripts)) {
    return DOLLAR_SETTING.test(scripts) ? ALL_MARKS : USUAL_MARKS
  }
  return page.querySelector(NAMED) ? USUAL_MARKS : undefined
}

export const markSource = (source: string, isBlock: boolean): string =>
  isBlock ? `\\[${source}\\]` : `\\(${source}\\)`

/** Some programs name formulas, but leave out the marks. Tells whether there was any. */
export function markBareSources(content: ParentNode): boolean {
  const bare = [...content.querySelectorAll('.math:not(:has(*))')].filter(
    ({ textContent: source }) => BARE_SOURCE.test(source!) && source!.search(ALL_MARKS) < 0,
  )
  for (const formula of bare) {
    formula.textContent = markSource(formula.textContent!, formula.matches('div, .display'))
  }
  return bare.length > 0
}

/**
 * Makes formulas of their sources, as far as these can be read. Tells whether there was any.
 * @param signs What a source must have.
 */
export function drawFormulas(text: Element, marks: RegExp, signs = /./): boolean {
  const macros = { ...MACROS }
  let isChanged = false
  for (const line of [text, ...text.querySelectorAll('*')].flatMap(listLines)) {
    const box = line[0]!.parentElement!
    const isWhole = /^\s*\$[^$]+\$\s*$/.test(box.textContent!)
    const html = box.closest(OTHER_SIGNS)
      ? ''
      : drawSources(line.map(readNode).join(''), isWhole ? ALL_MARKS : marks, signs, macros)
    if (html) {
      line[0]!.replaceWith(...parseFragment(html).childNodes)
      for (const node of line.slice(1)) {
        node.remove()
      }
      isChanged = true
    }
  }
  return isChanged
}

/** It comes without its site's scripts, but commands of TeX tell that there are formulas. */
export function drawFormulasOfPost(post: Element): void {
  const hasCommands = drawFormulas(post, ALL_MARKS, /\\[a-z]{2,}/i)
  const marks = hasCommands ? ALL_MARKS : findMarks(post)
  if (marks) {
    drawFormulas(post, marks)
  }
}

/** The texts of an element that may hold a formula, each with the breaks in it. */
function listLines(box: Element): ChildNode[][] {
  const lines: ChildNode[][] = [[]]
  for (const node of box.childNodes) {
    if (node.nodeType !== 1 || /^w?br$/.test((node as Element).localName)) {
      lines.at(-1)!.push(node)
    } else {
      lines.push([])
    }
  }
  return lines.filter((line) =>
    line.some((it) => it.nodeType === 3 && /[\\$]/.test(it.textContent!)),
  )
}

const readNode = (node: ChildNode): string =>
  node.nodeType === 3 ? node.textContent! : node.nodeName === 'BR' ? LINE_BREAK : ''

/** Nothing where no formula can be read. */
function drawSources(text: string, marks: RegExp, signs: RegExp, macros: Macros): string {
  let html = ''
  let end = 0
  for (const { 0: source, index, groups = {} } of text.matchAll(marks)) {
    const { inLine, dollar, block, dollars, table } = groups
    const inside = inLine ?? dollar ?? block ?? dollars ?? table!
    const formula = signs.test(inside) && writeTex(inside, !(inLine ?? dollar), macros)
    if (typeof formula === 'string') {
      html += writeWords(text.slice(end, index)) + formula
      end = index + source.length
    }
  }
  return end > 0 ? html + writeWords(text.slice(end)) : ''
}

const writeWords = (words: string): string => escapeHtml(words).replaceAll(LINE_BREAK, '<br>')
