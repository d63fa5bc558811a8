import { parseFragment } from '../content/contentDom'
import { escapeHtml } from '../pages/escapeHtml'
import { EquationNumbers, type Numbered, REFERENCE } from './EquationNumbers'
import { type Macros, readSettings, takeDefinitions } from './readDefinitions'
import { MACROS, writeTex } from './writeTex'

/** Neither words nor prices, as in "$5 and $6", or "$$" for a restaurant. */
const FORMULA = String.raw`(?=[^$]*[\\^_]|(?![^$]*(?:\p{Ll}{3}|\s\p{Ll}{2}\s))[^$]*[\p{L}\d])`
const USUAL = [
  String.raw`(?<!\\)\\\((?<inLine>(?:(?!\\\().)+?)\\\)`,
  String.raw`(?<!\\)\\\[(?<block>(?:(?!(?<!\\)\\\[).)+?)\\\]`,
  String.raw`(?<![\\$])\$\$${FORMULA}(?<dollars>[^$]+)\$\$(?!\$)`,
  String.raw`(?<table>\\begin\{(?<name>[a-z]+\*?)\}(?:(?!\\begin\{\k<name>\}).)+?\\end\{\k<name>\})`,
  `(?<reference>${REFERENCE.source})`,
]
const DOLLAR = String.raw`(?<![\\$\p{L}\d])\$(?!\s[^\\^_$]*\$|[^\\^_$]*\s\$)${FORMULA}(?<dollar>(?:\\.|[^$\\])+)\$(?![$\d])`

/** By which scripts find a formula in a text. */
const USUAL_MARKS = new RegExp(USUAL.join('|'), 'gsu')
const ALL_MARKS = new RegExp([...USUAL, DOLLAR].join('|'), 'gsu')
/** In the settings of such a script. */
const DOLLAR_SETTING = /(['"])\$\1\s*,\s*(['"])\$\2|left['"]?\s*:\s*(['"])\$\3/

const NUMBER_SETTING = /\b(?:autoNumber|tags)['"]?\s*:\s*['"](ams|all)['"]/i

const NAMED = '.math, math-renderer, .latex-rendered'
const BARE_SOURCE = /\\[a-z]+|[\^_]\S/i
const OTHER_SIGNS = 'code, kbd, math, pre, samp, script, style, svg, textarea'
const LINE_BREAK = '\u2028'

/** How the scripts of a page write its formulas. */
export interface Typesetting {
  /** Of the sources that they look for. */
  marks: RegExp
  macros: Macros
  numbered: Numbered
}

/** Nothing where the page has no formulas. */
export function readTypesetting(page: ParentNode): Typesetting | undefined {
  const scripts = [...page.querySelectorAll('script, link[href]')]
    .map((it) => `${it.getAttribute('src') ?? it.getAttribute('href')} ${it.textContent}`)
    .join('\n')
  const hasScript = /mathjax|katex/i.test(scripts)
  if (!hasScript && !page.querySelector(NAMED)) {
    return undefined
  }
  const marks = hasScript && DOLLAR_SETTING.test(scripts) ? ALL_MARKS : USUAL_MARKS
  const settings = [...page.querySelectorAll('script')]
    .map((it) => it.textContent)
    .filter((it) => /mathjax|katex|renderMath/i.test(it))
    .join('\n')
  const macros = { ...MACROS }
  readSettings(settings, macros)
  // They may stand in a hidden box, far from the text.
  for (const { define } of listPassages(page, marks).flatMap(({ sources }) => sources)) {
    define(macros)
  }
  const numbered = NUMBER_SETTING.exec(settings)?.[1]?.toLowerCase() as Numbered
  return { marks, macros, numbered: numbered ?? (/katex/i.test(scripts) ? 'ams' : undefined) }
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
export function drawFormulas(text: Element, typesetting: Typesetting, signs = /./): boolean {
  const macros = { ...typesetting.macros }
  const passages = listPassages(text, typesetting.marks, signs)
  const sources = passages.flatMap((it) => it.sources)
  // Nobody refers to formulas that have no numbers.
  const hasReferences = sources.some(({ tex }) => tex.search(REFERENCE) >= 0)
  const numbers = new EquationNumbers(typesetting.numbered ?? (hasReferences ? 'ams' : undefined))
  for (const source of sources) {
    source.numbered = numbers.add(source.tex, source.isBlock)
  }
  let isChanged = false
  for (const passage of passages) {
    const html = drawSources(passage, macros, numbers)
    if (html !== undefined) {
      const [first, ...others] = passage.line
      let box = first!.parentElement!
      first!.replaceWith(...parseFragment(html).childNodes)
      for (const node of others) {
        node.remove()
      }
      // Some boxes hold nothing but definitions.
      while (box !== text && !box.innerHTML.trim()) {
        const around = box.parentElement!
        box.remove()
        box = around
      }
      isChanged = true
    }
  }
  return isChanged
}

/** It comes without its site's scripts, but commands of TeX tell that there are formulas. */
export function drawFormulasOfPost(post: Element): void {
  const unknown = { marks: ALL_MARKS, macros: MACROS, numbered: undefined }
  const hasCommands = drawFormulas(post, unknown, /\\[a-z]{2,}/i)
  const typesetting = hasCommands ? unknown : readTypesetting(post)
  if (typesetting) {
    drawFormulas(post, typesetting)
  }
}

interface Source {
  start: number
  end: number
  /** Without the definitions in it. */
  tex: string
  numbered: string
  define: (macros: Macros) => void
  isBlock: boolean
  isReference: boolean
}

interface Passage {
  line: ChildNode[]
  text: string
  sources: Source[]
}

function listPassages(content: ParentNode, marks: RegExp, signs = /./): Passage[] {
  const boxes = [...content.querySelectorAll('*')]
  const lines = (content.nodeType === 1 ? [content as Element, ...boxes] : boxes).flatMap(listLines)
  return lines.flatMap((line) => {
    const box = line[0]!.parentElement!
    if (box.closest(OTHER_SIGNS)) {
      return []
    }
    const text = line.map(readNode).join('')
    const isWhole = /^\s*\$[^$]+\$\s*$/.test(box.textContent!)
    const found = [...text.matchAll(isWhole ? ALL_MARKS : marks)]
    return { line, text, sources: found.filter(([whole]) => signs.test(whole)).map(readSource) }
  })
}

function readSource({ 0: whole, index, groups = {} }: RegExpMatchArray): Source {
  const { inLine, dollar, block, dollars, table, reference } = groups
  const tex = (inLine ?? dollar ?? block ?? dollars ?? table ?? reference)!
  const { rest, define } = takeDefinitions(tex.replaceAll(LINE_BREAK, '\n'))
  return {
    ...{ start: index!, end: index! + whole.length, tex: rest, numbered: rest, define },
    isBlock: !(inLine ?? dollar ?? reference),
    isReference: reference !== undefined,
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
function drawSources(
  { text, sources }: Passage,
  macros: Macros,
  numbers: EquationNumbers,
): string | undefined {
  let html = ''
  let end = 0
  for (const source of sources) {
    source.define(macros)
    const write = (tex: string) => writeTex(numbers.writeReferences(tex), source.isBlock, macros)
    const formula = source.isReference
      ? writeLink(source.tex, numbers)
      : // Some tables can't have numbers, as one whose braces go on in the next row.
        (write(source.numbered) ?? write(source.tex))
    if (formula !== undefined) {
      html += writeWords(text.slice(end, source.start)) + formula
      end = source.end
    }
  }
  return end > 0 ? html + writeWords(text.slice(end)) : undefined
}

function writeLink(reference: string, numbers: EquationNumbers): string | undefined {
  const place = numbers.find(reference)
  return place && `<a href="#${place.id}">${escapeHtml(place.number)}</a>`
}

const writeWords = (words: string): string => escapeHtml(words).replaceAll(LINE_BREAK, '<br>')
