import type { Rule } from 'postcss'
import { readListType } from '../content/keepStyles'
import { parseSheet } from '../content/parseSheet'
import { isInline } from './measureText'
import { getLength } from './partsOfSite'
import { renameElement } from './renameElement'

type Look = Record<string, string>
interface Counter {
  /** Counts among its children, and what they hold. */
  scope: Element | null
  value: number
}

const SHOWN = /line-through|\bsu(b|per)\b|(lower|upper)-|^(pre|break-spaces|normal|nowrap)/
const READ =
  /^(font(-style|-weight)?|text-decoration(-line)?|vertical-align|list-style(-type)?|counter-.*|content|display|float|position|white-space)$/
const OWN_LINE = /^(block|flex|grid|list-item)/
const BESIDE_LINES = /left|right|absolute|fixed/
/** A site gives its links, headings and quotations a look that says nothing more. */
const WORDS = 'dd, div, li, p, span, td'
const BESIDE_WORDS = 'a, blockquote, figure, h1, h2, h3, h4, h5, h6, pre'
const BEFORE = /::?before$/
const NUMBERED = 'li, h1, h2, h3, h4, h5, h6, p, dt, figcaption, caption, td'
const PART = /"([^"]*)"|'([^']*)'|(counters?)\(([^)]*)\)/g

/**
 * Apps show a page without its sheet, which may say alone what is struck out, where a line of a poem ends, which
 * letter a clause has, and what holds: "2.1 (b)" or a tick in a table.
 */
export function applyOwnSheets(document: ParentNode): void {
  const sheets = [...document.querySelectorAll('style')].map((it) => it.textContent!)
  const looks = new Map<Element, Look>()
  const beginnings = new Map<Element, Look>()
  const find = makeFinder(document)
  for (const sheet of sheets) {
    for (const node of parseSheet(sheet).nodes) {
      if (node.type === 'rule') {
        readRule(find, node, looks, beginnings)
      }
    }
  }
  for (const [element, look] of looks) {
    const own = element.getAttribute('style') ?? ''
    for (const [name, value] of Object.entries(look)) {
      if (isShown(element, name, looks) && !own.includes(name)) {
        element.setAttribute('style', `${name}:${value};${element.getAttribute('style') ?? ''}`)
      }
    }
  }
  if (beginnings.size > 0) {
    writeBeginnings(document, looks, beginnings)
  }
}

function isShown(element: Element, name: string, looks: Map<Element, Look>): boolean {
  const { [name]: value = '', float, position } = looks.get(element)!
  if (name.startsWith('font-')) {
    return element.matches(WORDS) && !element.closest(BESIDE_WORDS)
  }
  if (name === 'display') {
    const isInRow = /flex|grid/.test(looks.get(element.parentElement!)?.['display'] ?? '')
    const isBeside = isInRow || BESIDE_LINES.test(`${float} ${position}`)
    return isInline(element) && OWN_LINE.test(value) && !isBeside
  }
  return SHOWN.test(value)
}

function readRule(
  find: (selector: string) => Element[],
  rule: Rule,
  looks: Map<Element, Look>,
  beginnings: Map<Element, Look>,
): void {
  const look: Look = {}
  rule.walkDecls(READ, ({ prop, value }) => {
    const names = prop === 'font' ? ['font-style', 'font-weight'] : [prop]
    for (const name of names) {
      look[name.replace(/-(line|type)$/, '')] = value
    }
  })
  if (Object.keys(look).length === 0) {
    return
  }
  for (const selector of rule.selectors) {
    const target = BEFORE.test(selector) ? beginnings : looks
    for (const element of find(selector.replace(BEFORE, ''))) {
      target.set(element, { ...target.get(element), ...look })
    }
  }
}

/** Gives nothing for what only a finger or another browser would bring about. */
function makeFinder(document: ParentNode): (selector: string) => Element[] {
  const classes = new Set(
    [...document.querySelectorAll('[class]')].flatMap((it) =>
      it.getAttribute('class')!.split(/\s+/),
    ),
  )
  // Most rules of a site are for its other pages.
  const isForOthers = (selector: string) =>
    !/[\\([]/.test(selector) &&
    (selector.match(/(?<=\.)[\w-]+/g) ?? []).some((it) => !classes.has(it))
  return (selector) => {
    try {
      return /:(hover|focus|active|target|checked)|::/.test(selector) || isForOthers(selector)
        ? []
        : [...document.querySelectorAll(selector || '*')]
    } catch {
      return []
    }
  }
}

function writeBeginnings(
  document: ParentNode,
  looks: Map<Element, Look>,
  beginnings: Map<Element, Look>,
): void {
  const counters = new Map<string, Counter[]>()
  const getOpen = (name: string, element: Element): Counter[] => {
    const open = (counters.get(name) ?? []).filter(({ scope }) => !scope || scope.contains(element))
    counters.set(name, open)
    return open
  }
  const count = (element: Element, look: Look = {}) => {
    const scope = element.parentElement
    for (const [name, value] of readCounters(look['counter-reset'], 0)) {
      const open = getOpen(name, element).filter((it) => it.scope !== scope)
      counters.set(name, [...open, { scope, value }])
    }
    for (const [name, step] of readCounters(look['counter-increment'], 1)) {
      const open = getOpen(name, element)
      if (open.length === 0) {
        open.push({ scope, value: 0 })
      }
      open.at(-1)!.value += step
    }
  }
  const counting = [...document.querySelectorAll('*')].filter(
    (it) => looks.has(it) || beginnings.has(it),
  )
  const labelled = new Set<Element>()
  for (const element of counting) {
    const before = beginnings.get(element)
    count(element, looks.get(element))
    count(element, before)
    if (before?.['content'] && element.matches(NUMBERED) && !element.closest('pre, code')) {
      const getValues = (name: string) => getOpen(name, element).map(({ value }) => value)
      if (writeBeginning(element, before['content'], getValues)) {
        labelled.add(element.parentElement!)
      }
    }
  }
  for (const list of labelled) {
    if (list.matches('ol, ul')) {
      renameElement(list, 'ul').setAttribute('data-qv-labelled', 'true')
    }
  }
}

const readCounters = (value: string | undefined, usual: number): [string, number][] =>
  [...(value ?? '').matchAll(/([a-z_][\w-]*)(?:\s+(-?\d+))?/gi)]
    .filter(([, name]) => name !== 'none')
    .map(([, name, number]) => [name!, Number(number ?? usual)])

/** Whether it has written words; what a list can number by itself it does. */
function writeBeginning(
  element: Element,
  content: string,
  getValues: (counter: string) => number[],
): boolean {
  const parts = [...content.matchAll(PART)].map(([, double, single, kind, names]) => {
    const [name = '', ...rest] = (names ?? '').split(/\s*,\s*/)
    const style = rest.at(-1) ?? ''
    const values = kind ? getValues(name).slice(kind === 'counter' ? -1 : 0) : []
    const between = kind === 'counters' ? (rest[0] ?? '').slice(1, -1) : ''
    const text = kind
      ? values.map((value) => writeNumber(value, style)).join(between)
      : readSigns(double ?? single ?? '')
    return { text, values, style }
  })
  const label = parts.map(({ text }) => text).join('')
  const numbers = parts.filter(({ values }) => values.length > 0)
  const [number] = numbers
  if (!number) {
    if (element.localName === 'td' && getLength(element) === 0) {
      element.append(label.replace(/\p{Co}/gu, ''))
    }
    return false
  }
  const list = element.parentElement!
  if (list.localName === 'ol' && numbers.length === 1 && number.values.length === 1) {
    if (!element.previousElementSibling) {
      list.setAttribute('type', readListType(`list-style:${number.style}`) ?? '1')
      list.setAttribute('start', `${number.values[0]}`)
    }
    return false
  }
  let line = element
  for (let first: Node | undefined = line; first && !isInline(first); ) {
    line = first as Element
    first = [...line.childNodes].find((it) => it.textContent!.trim())
  }
  line.prepend(`${label.trim()} `)
  return true
}

const readSigns = (text: string) =>
  text.replace(/\\(0{0,2}[\da-f]{1,4})\s?/gi, (_, code) =>
    String.fromCodePoint(Number.parseInt(code, 16)),
  )

function writeNumber(value: number, style: string): string {
  const type = readListType(`list-style:${style}`)
  if (!type || value < 1) {
    return `${value}`
  }
  const letters = type.toLowerCase() === 'i' ? writeRoman(value) : writeLetters(value)
  return type === type.toUpperCase() ? letters.toUpperCase() : letters
}

const writeLetters = (value: number): string =>
  value > 0
    ? writeLetters(Math.floor((value - 1) / 26)) + String.fromCharCode(97 + ((value - 1) % 26))
    : ''

const ROMAN = Object.entries({
  m: 1000,
  cm: 900,
  d: 500,
  cd: 400,
  c: 100,
  xc: 90,
  l: 50,
  xl: 40,
  x: 10,
  ix: 9,
  v: 5,
  iv: 4,
  i: 1,
})

function writeRoman(value: number): string {
  const [letters, worth] = ROMAN.find(([, it]) => it <= value) ?? ['', 0]
  return letters && letters + writeRoman(value - worth)
}
