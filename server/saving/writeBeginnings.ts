/*
 * Turns the numbers and marks that a style sheet draws before elements into part of the document.
 * A single walk in document order keeps the counters and notes a label for items, headings and the
 * like, before anything is written. An ordered list whose numbers merely follow one another gets
 * attributes for them; elsewhere the label becomes text at the start of the first line, and a list
 * with such items ends as a marked `ul`.
 */
import { writeItemNumber } from '../../src/foundations/text/writeItemNumber'
import { readListType } from '../content/keepStyles'
import { parseSheet } from '../content/parseSheet'
import type { Look } from './findLooks'
import { isInline } from './measureText'
import { getLength } from './partsOfSite'
import { renameElement } from './renameElement'

interface Counter {
  /** Counts among its children, and what they hold. */
  scope: Element | null
  value: number
}
interface Label {
  text: string
  /** Of each counter that it shows. */
  numbers: { values: number[]; style: string }[]
}

const NUMBERED = 'li, h1, h2, h3, h4, h5, h6, p, dt, figcaption, caption, td'
const PART = /"([^"]*)"|'([^']*)'|(counters?)\(([^)]*)\)/g

/** Clauses, steps and figures may have their numbers from the sheet alone, as some tables have their ticks. */
export function writeBeginnings(
  document: ParentNode,
  looks: Map<Element, Look>,
  beginnings: Map<Element, Look>,
): void {
  const labels = readLabels(document, looks, beginnings)
  const lists = new Set([...labels.keys()].map((it) => it.parentElement!))
  // The filter also writes: `countByItself` sets the attributes of a list that passes. Its items
  // must then get no text below, or their numbers would show twice.
  const counting = new Set([...lists].filter((it) => countByItself(it, labels)))
  const labelled = new Set<Element>()
  for (const [element, { text, numbers }] of labels) {
    const list = element.parentElement!
    if (numbers.length > 0 && !counting.has(list)) {
      findFirstLine(element).prepend(`${text.trim()} `)
      labelled.add(list)
    } else if (element.localName === 'td' && getLength(element) === 0) {
      // Signs of the private use area have a shape only in the page's own icon font, so they are
      // dropped.
      element.append(text.replace(/\p{Co}/gu, ''))
    }
  }
  for (const list of labelled) {
    if (list.matches('ol, ul')) {
      markLabelled(list)
    }
  }
}

/** So that apps give its items no numbers or dots of their own. */
export const markLabelled = (list: Element): void =>
  renameElement(list, 'ul').setAttribute('data-qv-labelled', 'true')

function readLabels(
  document: ParentNode,
  looks: Map<Element, Look>,
  beginnings: Map<Element, Look>,
): Map<Element, Label> {
  const labels = new Map<Element, Label>()
  const counters = new Map<string, Counter[]>()
  const counted = new Set<string>()
  const getOpen = (name: string, element: Element): Counter[] => {
    // The walk never returns to a scope it has left, so counters that don't hold this element can
    // go for good.
    const open = (counters.get(name) ?? []).filter(({ scope }) => !scope || scope.contains(element))
    counters.set(name, open)
    return open
  }
  const count = (element: Element, look: Look = {}) => {
    const scope = element.parentElement
    // Resets come before increments: `counter-reset: step 4` with `counter-increment: step` on one
    // element shows 5.
    for (const [name, value] of readCounters(look['counter-reset'], 0)) {
      // A reset replaces one by an earlier sibling, so steps under a second heading start afresh
      // instead of nesting.
      const open = getOpen(name, element).filter((it) => it.scope !== scope)
      counters.set(name, [...open, { scope, value }])
    }
    for (const [name, step] of readCounters(look['counter-increment'], 1)) {
      const open = getOpen(name, element)
      if (open.length === 0) {
        // `open` is the array that `getOpen` has just stored, so the push reaches the map.
        open.push({ scope, value: 0 })
      }
      open.at(-1)!.value += step
      counted.add(name)
    }
  }
  const counting = [...document.querySelectorAll('*')].filter(
    (it) => looks.has(it) || beginnings.has(it) || it.getAttribute('style')?.includes('counter-'),
  )
  for (const element of counting) {
    const before = beginnings.get(element)
    count(element, { ...looks.get(element), ...readOwnLook(element) })
    // Counted after the element but ahead of the label, so that the label shows its own increment.
    count(element, before)
    if (before?.['content'] && element.matches(NUMBERED) && !element.closest('pre, code')) {
      const label = readLabel(before['content'], (name) =>
        getOpen(name, element).map(({ value }) => value),
      )
      // What counted may be gone, as the mark of a note.
      if (label.names.length === 0 || label.names.some((it) => counted.has(it))) {
        labels.set(element, label)
      }
    }
  }
  return labels
}

function readOwnLook(element: Element): Look {
  const style = element.getAttribute('style') ?? ''
  const look: Look = {}
  if (style.includes('counter-')) {
    parseSheet(`a{${style}}`).walkDecls(/^counter-/, ({ prop, value }) => {
      look[prop] = value
    })
  }
  return look
}

/**
 * With `usual` as 0, "part 2 step" gives part 2 and step 0.
 */
const readCounters = (value: string | undefined, usual: number): [string, number][] =>
  [...(value ?? '').matchAll(/([a-z_][\w-]*)(?:\s+(-?\d+))?/gi)]
    .filter(([, name]) => name !== 'none')
    .map(([, name, number]) => [name!, Number(number ?? usual)])

function readLabel(
  content: string,
  getValues: (counter: string) => number[],
): Label & { names: string[] } {
  const names: string[] = []
  const numbers: Label['numbers'] = []
  const parts = [...content.matchAll(PART)].map(([, double, single, kind, inner = '']) => {
    if (!kind) {
      return readSigns(double ?? single ?? '')
    }
    const [name = '', ...rest] = inner.split(/\s*,\s*/)
    const style = rest.at(-1) ?? ''
    // `counter` shows the innermost value alone, `counters` all from the outside in: decimal 2 and
    // 3 with "." between them make "2.3".
    const values = getValues(name).slice(kind === 'counter' ? -1 : 0)
    names.push(name)
    if (values.length > 0) {
      numbers.push({ values, style })
    }
    const between = kind === 'counters' ? (rest[0] ?? '').slice(1, -1) : ''
    return values
      .map((value) => writeItemNumber(value, readListType(`list-style:${style}`)))
      .join(between)
  })
  return { text: parts.join(''), numbers, names }
}

/** Whether the list needs no words for its numbers, as they follow one another, up or down. */
function countByItself(list: Element, labels: Map<Element, Label>): boolean {
  const items = [...list.children].map((it) => labels.get(it)?.numbers ?? [])
  // A child without a label, or with several numbers, becomes NaN. That equals nothing, so the
  // whole list fails the test below.
  const values = items.map((it) =>
    it.length === 1 && it[0]!.values.length === 1 ? it[0]!.values[0]! : Number.NaN,
  )
  const [first = Number.NaN, second] = values
  // For 3, 2, 1 the step is -1, and the third must be 3 + 2 * -1 = 1. For 1, 2, 4 it is 1, and the
  // list fails, as 3 is due.
  const step = second === first - 1 ? -1 : 1
  if (list.localName !== 'ol' || values.some((it, at) => it !== first + at * step)) {
    return false
  }
  list.setAttribute('type', readListType(`list-style:${items[0]![0]!.style}`) ?? '1')
  if (!list.hasAttribute('start')) {
    list.setAttribute('start', `${first}`)
  }
  list.toggleAttribute('reversed', step < 0)
  return true
}

/**
 * Goes down through the first child that has text until that child is inline, so a label lands
 * inside the paragraph of an item and not on a line above it. An element without text is returned
 * itself.
 */
export function findFirstLine(element: Element): Element {
  let line = element
  for (let first: Node | undefined = line; first && !isInline(first); ) {
    line = first as Element
    first = [...line.childNodes].find((it) => it.textContent!.trim())
  }
  return line
}

/**
 * Reads CSS escapes, as "\2022" for "•". One blank after the digits belongs to the escape and goes
 * with it.
 */
const readSigns = (text: string) =>
  text.replace(/\\(0{0,2}[\da-f]{1,4})\s?/gi, (_, code) =>
    String.fromCodePoint(Number.parseInt(code, 16)),
  )
