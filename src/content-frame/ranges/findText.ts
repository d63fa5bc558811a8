import { sortBy, sortedIndexBy } from 'lodash-es'
import { isImageElement } from '#/content-frame/dom'
import { type Content, getContentsInRange } from '#/content-frame/ranges/contents'
import {
  createRange,
  createRangeOverContents,
  createRangeOverNode,
  type DomPosition,
  getRangeUnion,
} from '#/content-frame/ranges/ranges'
import { isTextNode } from '#/foundations/documents/documentPredicates'

/** White space differs with the layout; word joiners stand only in the handles of highlights. */
const COUNTED = /[^\s\u2060]/g

/** What of a text is compared. */
export const toLetters = (text: string): string => text.replace(/[\s\u2060]+/g, '')

/** Gives the one letter that stands for a picture, or none when pictures don't count. */
export type SpellImage = (image: HTMLImageElement) => string

/** All letters before a passage and behind it. */
export type Surroundings = [before: string, after: string]

interface FindOptions {
  /** Of several places the one nearest to this is taken; without it, the first. */
  near?: DomPosition
  /** Of the passage in another version of the text. Of several places the one that shares most of them is taken. */
  surroundings?: Surroundings
  spellImage?: SpellImage
}

const spell = (content: Content, spellImage?: SpellImage): string =>
  isImageElement(content) ? (spellImage?.(content) ?? '') : toLetters(content.data)

export const spellRange = (range: Range, spellImage?: SpellImage): string =>
  getContentsInRange(range)
    .map((content) => {
      if (isImageElement(content)) {
        return spell(content, spellImage)
      }
      const from = content === range.startContainer ? range.startOffset : 0
      const to = content === range.endContainer ? range.endOffset : undefined
      return toLetters(content.data.slice(from, to))
    })
    .join('')

/** Where the text stands, also across paragraphs. */
export function findText(
  container: Node,
  text: string,
  { near, surroundings, spellImage }: FindOptions = {},
): Range | undefined {
  const wanted = toLetters(text)
  if (wanted === '') {
    return undefined
  }
  const contents = getContentsInRange(createRangeOverContents(container))
  const parts = contents.map((content) => spell(content, spellImage))
  const letters = parts.join('')
  const start = surroundings
    ? findAmong(letters, wanted, surroundings)
    : findNearest(letters, wanted, near ? countLettersBefore(near, contents, parts) : 0)
  if (start === undefined) {
    return undefined
  }
  return getRangeUnion(
    locate(contents, parts, start),
    locate(contents, parts, start + wanted.length - 1),
  )
}

function countLettersBefore(position: DomPosition, contents: Content[], parts: string[]): number {
  const { node, offset } = position
  if (isTextNode(node) && contents.includes(node)) {
    const before = parts.slice(0, contents.indexOf(node)).join('')
    return before.length + toLetters(node.data.slice(0, offset)).length
  }
  const point = createRange(position)
  const passed = sortedIndexBy<Node>(contents, node, (content) =>
    content === node ? 0 : point.comparePoint(content, 0),
  )
  return parts.slice(0, passed).join('').length
}

function findNearest(letters: string, wanted: string, place: number): number | undefined {
  return [letters.indexOf(wanted, place), letters.lastIndexOf(wanted, place)]
    .filter((index) => index >= 0)
    .sort((a, b) => Math.abs(a - place) - Math.abs(b - place))[0]
}

/** Fewer may be the same by chance. */
const FEWEST_SHARED = 5

function findAmong(
  letters: string,
  wanted: string,
  [before, after]: Surroundings,
): number | undefined {
  const places: number[] = []
  for (let at = letters.indexOf(wanted); at >= 0; at = letters.indexOf(wanted, at + 1)) {
    places.push(at)
  }
  const countSharedAt = (place: number) => {
    const shared =
      countShared(letters, place - 1, before, before.length - 1, -1) +
      countShared(letters, place + wanted.length, after, 0, 1)
    return shared < FEWEST_SHARED ? 0 : shared
  }
  return sortBy(
    places,
    (place) => -countSharedAt(place),
    (place) => Math.abs(place - before.length),
  )[0]
}

function countShared(a: string, fromA: number, b: string, fromB: number, step: 1 | -1): number {
  let count = 0
  while (
    a[fromA + count * step] !== undefined &&
    a[fromA + count * step] === b[fromB + count * step]
  ) {
    count++
  }
  return count
}

/** The letter or picture with this number. */
function locate(contents: Content[], parts: string[], number: number): Range {
  let index = 0
  let remaining = number
  while (remaining >= parts[index]!.length) {
    remaining -= parts[index++]!.length
  }
  const node = contents[index]!
  if (isImageElement(node)) {
    return createRangeOverNode(node)
  }
  const offset = [...node.data.matchAll(COUNTED)][remaining]!.index
  return createRange({ node, offset }, { node, offset: offset + 1 })
}
