/*
 * Makes the fixed letter sizes of a book follow the size that the reader chooses. findUsualSize
 * weighs each size by the characters it covers and gives the commonest, and scaleLetters writes
 * other lengths as multiples of that. isDrawnToScale only tests a declaration and changes nothing.
 * They share one pattern for absolute lengths, so sizes in em or percent stay as they are.
 */
import { DomUtils } from 'htmlparser2'
import type { Declaration } from 'postcss'
import { listSelectors, parseSheet } from '../content/parseSheet'
import type { Tag } from './markup'

/** In pixels. */
const UNITS = { px: 1, pt: 4 / 3, pc: 16, in: 96, cm: 96 / 2.54, mm: 9.6 / 2.54, rem: 16 }
const NAMED_SIZES = new Map([
  ['xx-small', 9],
  ['x-small', 10],
  ['small', 13],
  ['medium', 16],
  ['large', 18],
  ['x-large', 24],
  ['xx-large', 32],
])
const LENGTHS = /(?<![\w.])(\d*\.?\d+)(px|pt|pc|in|cm|mm|rem)\b/gi

const toPixels = (number: string, unit: string): number =>
  Number(number) * UNITS[unit.toLowerCase() as keyof typeof UNITS]

/** The size in pixels that a book gives most of its letters: on the page they get the reader's. */
export function findUsualSize(styles: string[], bodies: Tag[]): number {
  const sizes = new Map<string, number>()
  for (const css of styles) {
    parseSheet(css).walkDecls(/^font(-size)?$/i, (declaration) => {
      const { value } = declaration
      // The first length is the size: in "12px/18px serif" the line height comes second.
      const [length] = value.matchAll(LENGTHS)
      const size = length ? toPixels(length[1]!, length[2]!) : NAMED_SIZES.get(value.toLowerCase())
      // A size of 0 is passed over, so the result, by which scaleLetters divides, can't be 0.
      for (const selector of size ? listSelectors(declaration) : []) {
        sizes.set(selector, size!)
      }
    })
  }
  // The last class with a size wins, "span.note" before ".note", and then the element's own name.
  // Without any of them the text keeps the size of its parent.
  const sizeOf = ({ name, attribs }: Tag) =>
    (attribs['class'] ?? '')
      .split(/\s+/)
      .flatMap((word) => sizes.get(`${name}.${word}`) ?? sizes.get(`.${word}`) ?? [])
      .at(-1) ?? sizes.get(name)

  const counts = new Map<number, number>()
  const count = (tag: Tag, size: number) => {
    for (const child of tag.children) {
      if (DomUtils.isTag(child)) {
        count(child, sizeOf(child) ?? size)
      } else if (DomUtils.isText(child)) {
        counts.set(size, (counts.get(size) ?? 0) + child.data.trim().length)
      }
    }
  }
  const pageSize = sizes.get('body') ?? sizes.get('html') ?? UNITS.rem
  for (const body of bodies) {
    count(body, pageSize)
  }
  const [most] = [...counts].sort(([, a], [, b]) => b - a)
  return most?.[0] ?? pageSize
}

/** Lets letters and lines of a fixed size grow with those that the reader chooses. */
export function scaleLetters(declaration: Declaration, usualSize: number): void {
  const { prop, value } = declaration
  // With a usual size of 12, a length of 18px becomes 1.5 times the reader's size, and 9pt, which
  // is 12 pixels, becomes 1.
  const scale = (pixels: number) =>
    `calc(var(--reading-editable-font-size) * ${Number((pixels / usualSize).toFixed(3))}px)`
  const named = /^font-size$/i.test(prop) && NAMED_SIZES.get(value.toLowerCase())
  if (named) {
    declaration.value = scale(named)
  } else if (/^(font(-size)?|line-height)$/i.test(prop)) {
    declaration.value = value.replace(LENGTHS, (_, number, unit) => scale(toPixels(number, unit)))
  }
}

/** Pages of a fixed layout may be drawn at any scale, which a text that flows doesn't have. */
export function isDrawnToScale({ prop, value }: Declaration): boolean {
  const hasLength = value.search(LENGTHS) >= 0
  return /^font-size$/i.test(prop)
    ? hasLength || value === '0' || NAMED_SIZES.has(value.toLowerCase())
    : hasLength && /^(font|line-height|(letter|word)-spacing|text-indent)$/i.test(prop)
}
