import { DomUtils, parseDocument } from 'htmlparser2'
import { findSigns, removeMarks } from './findSigns'
import { STRUCK_TAGS } from './leaveOutStruck'
import { SMALL_SIGNS } from './smallSigns'

type Node = ReturnType<typeof parseDocument>['children'][number]

interface Part {
  plain: string
  written: string
}

type Place = '^' | '_'

/** Where the children of a formula's element stand beside its first. */
const PLACES: Record<string, Place[]> = {
  msup: ['^'],
  msub: ['_'],
  msubsup: ['_', '^'],
  munderover: ['_', '^'],
}

/** So many signs before a number tell it from others. */
const SIGNS_BEFORE = 24

/**
 * A plain text has no raised signs and no fractions: it says 106 for 10⁶, and 34 for ¾. The text may also be the
 * HTML's Markdown, or have been through here. It lacks what is struck out.
 */
export function writeMathInLine(text: string, html: string): string {
  if (!/<(?:su[bp]|m(?:ath|frac|su|sqrt|under))/.test(html)) {
    return text
  }
  // Behind one that stands for the start.
  const counted = findSigns(text, html)
  const places = [-1, ...counted.places]
  const signs = `\0${counted.signs}`
  let before = '\0'
  let searched = 0
  let copied = 0
  let done = ''
  for (const { plain, written } of parseDocument(html).children.flatMap(readParts)) {
    const own = removeMarks(plain)
    const context = before.slice(-SIGNS_BEFORE)
    const found = plain !== written ? signs.indexOf(context + own, searched) : 0
    if (found >= 0) {
      before = context + own
    } else {
      before = context + removeMarks(written)
    }
    if (plain !== written && own && found >= 0) {
      const start = found + context.length
      searched = start + own.length - SIGNS_BEFORE
      const [from, to] = [places[start]!, places[start + own.length - 1]! + 1]
      done += text.slice(copied, from)
      copied = to
      // Emphasis that begins or ends inside goes as a whole.
      const emphasis = text.slice(from, to).match(/\*+/g) ?? []
      if (emphasis.length % 2 === 1 && done.endsWith(emphasis[0]!)) {
        done = done.slice(0, -emphasis[0]!.length)
      } else if (emphasis.length % 2 === 1 && text.startsWith(emphasis[0]!, to)) {
        copied += emphasis[0]!.length
      }
      done = append(done, written)
    }
  }
  return done + text.slice(copied)
}

/** One and three quarters are not thirteen quarters. */
const append = (text: string, more: string) =>
  text + (/\d$/.test(text) && /^\d/.test(more) ? ' ' : '') + more

function readParts(node: Node): Part[] {
  if (DomUtils.isText(node)) {
    return [...node.data].map((sign) => ({ plain: sign, written: sign }))
  }
  if (!DomUtils.isTag(node)) {
    return []
  }
  const { name, children } = node
  const plain = DomUtils.textContent(node)
  const [first, ...others] = children.filter(DomUtils.isTag)
  if (STRUCK_TAGS.includes(name)) {
    return []
  }
  if ((name === 'sup' || name === 'sub') && !isWord(plain, node.prev) && !plain.includes('[')) {
    const place = name === 'sup' ? '^' : '_'
    // Sign by sign, as Markdown has the addresses of links between them.
    return SEVERAL_NOTES.test(plain.trim()) ||
      DomUtils.getElementsByTagName('a', children).length > 0
      ? [...plain].map((sign) => ({ plain: sign, written: SMALL_SIGNS[place].get(sign) ?? sign }))
      : [{ plain, written: writeSmall(children, place) }]
  }
  if (name === 'msqrt') {
    return [{ plain, written: `√${bracket(write(children))}` }]
  }
  if (first && others[0] && name === 'mfrac') {
    return [{ plain, written: `${bracket(write([first]))}/${bracket(write([others[0]]))}` }]
  }
  if (first && others[0] && name === 'mroot') {
    return [{ plain, written: `${writeSmall([others[0]], '^')}√${bracket(write([first]))}` }]
  }
  if (name === 'mtable') {
    return children.filter(DomUtils.isTag).map((row, at) => ({
      plain: DomUtils.textContent(row),
      written:
        (at > 0 ? '; ' : '') +
        row.children
          .map((cell) => write([cell]))
          .join(' ')
          .trim(),
    }))
  }
  const places = PLACES[name]
  return first && places
    ? [
        ...readParts(first),
        ...others.map((other, at) => ({
          plain: DomUtils.textContent(other),
          written: writeSmall([other], places[at] ?? '^'),
        })),
      ]
    : children.flatMap(readParts)
}

export const SEVERAL_NOTES = /^\d+(\s*[,–-]\s*\d+)+$/

/** Of a count that is a letter. */
const ENDING = /^(th|te|i?[eè]mes?)$/i

/** As in "19th" and "Mme". Behind a variable, as in an exponent "rt" of "e", letters are others. */
const isWord = (text: string, before: Node | null) =>
  /^[a-zà-ɏ\s.]{2,}$/i.test(text) &&
  (ENDING.test(text.trim()) ||
    !/(?<!\p{Ll})\p{Ll}$/u.test(before ? DomUtils.textContent(before) : ''))

const write = (nodes: Node[]): string =>
  nodes
    .flatMap(readParts)
    .reduce(
      (text, { plain, written }) => (plain === written ? text + written : append(text, written)),
      '',
    )
    .replace(/\s+/g, ' ')
    .trim()

const bracket = (text: string) => (/^(?:[\d.,]+|\p{L}+)$/u.test(text) ? text : `(${text})`)

function writeSmall(nodes: Node[], place: Place): string {
  const text = write(nodes)
  const small = [...text].map((sign) => SMALL_SIGNS[place].get(sign))
  if (small.every(Boolean)) {
    return small.join('')
  }
  // Signs such as ® and ′ say the same in the line.
  return /[\p{L}\p{N}]/u.test(text)
    ? `${place}${/^\p{L}{2,}$/u.test(text) ? `(${text})` : bracket(text)}`
    : text
}
