import { isHighlightElement } from '#/content-frame/highlights/markup'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'
import {
  ACCENTS,
  findLookalikes,
  HALF_NASALS,
  joinNasals,
  leaveOutAccents,
  NASAL,
} from '#/foundations/text/lookalikes'
import { VOWEL_MARKS } from '#/foundations/text/vowelMarks'

/** Below Hindi, Bengali, Punjabi and Odia letters. Many people leave it out. */
const DOTS = '\\u093c\\u09bc\\u0a3c\\u0b3c'
const MARKS = VOWEL_MARKS + ACCENTS + DOTS
/**
 * Soft hyphens, places where a line may end and signs of direction are not seen, and many marks and the half-spaces of
 * Persian not typed.
 */
const UNTYPED = `\\u00ad\\u200b\\u200c\\u200e\\u200f\\u202a-\\u202e\\u2060\\u2066-\\u2069${MARKS}`
const TYPED_PARTS = new RegExp(`\\s+|ss|[^\\s${UNTYPED}]`, 'gi')

const NASALS = `(?:[${findLookalikes(NASAL)}]|${Object.values(HALF_NASALS).join('|')})`

/** A blank, a mark or a letter, in every way that looks the same to the reader. */
function spell(part: string): string {
  if (/\s/.test(part)) {
    return '\\s+'
  }
  if (part === NASAL) {
    return NASALS
  }
  if (/^(?:ss|[ßẞ])$/i.test(part)) {
    return `(?:s[${UNTYPED}]*s|[ßẞ])`
  }
  const dotted = DOTTED.filter((letter) => letter.normalize('NFD').startsWith(part)).join('')
  const lookalikes = findLookalikes(part) ?? (dotted && part + dotted)
  const together = lookalikes ? `[${lookalikes}]` : part.replace(/[.*+?^${}()|[\]\\]/, '\\$&')
  // An accent can be a character of its own.
  const apart = part.normalize('NFD')
  return apart === part ? together : `(?:${together}|${apart})`
}

/** Those that can be one letter with their dot. */
const DOTTED = [
  ...'\u0958\u0959\u095a\u095b\u095c\u095d\u095e\u095f\u09dc\u09dd\u09df\u0a33\u0a36\u0a59\u0a5a\u0a5b\u0a5e\u0b5c\u0b5d',
]

/** The source may break its lines anywhere. Phones put a blank behind a word that they have suggested. */
function makePattern(query: string): RegExp {
  const typed = joinNasals(writePlain(leaveOutAccents(query.trimEnd() || query)))
  const parts = typed.match(TYPED_PARTS) ?? [query]
  return new RegExp(`${parts.map(spell).join(`[${UNTYPED}]*`)}[${MARKS}]*`, 'gi')
}

/** Wide letters and digits, as Japanese has them, and raised and lowered digits. */
const STYLED = /[\uff01-\uff5e\u00b2\u00b3\u00b9\u2070\u2074-\u2079\u2080-\u2089]/g

const writePlain = (text: string): string => text.replace(STYLED, (sign) => sign.normalize('NFKC'))

/** Latin with an accent, also as Vietnamese has it, and Greek. Each gives one letter, so that all keep their places. */
const ACCENTED = /[\u00c0-\u024f\u0386-\u03ce\u1e00-\u1fff]/g

/**
 * Every place where the query stands, in any case, with or without accents. Never across two texts of the document:
 * "<b>f</b>ind" holds no "find". What highlights have cut apart is still one text.
 */
export function findMatches(query: string, container: HTMLElement): Range[] {
  const pattern = makePattern(query)
  return getUntouchedTexts(container).flatMap((pieces) => {
    const text = writePlain(pieces.map(({ data }) => data).join('')).replace(
      ACCENTED,
      leaveOutAccents,
    )
    return [...text.matchAll(pattern)].map(({ index, 0: { length } }) => {
      const last = locate(pieces, index + length - 1)
      return createRange(locate(pieces, index), { ...last, offset: last.offset + 1 })
    })
  })
}

/**
 * Each text with all the pieces that it is in now. The small readings above characters are texts of their
 * own, and the line goes on past them.
 */
function getUntouchedTexts(container: HTMLElement): Text[][] {
  const texts: Text[][] = []
  const latest = new Map<boolean, { pieces: Text[]; end: Node }>()
  for (const piece of getTextNodes(container)) {
    let outermost: Node = piece
    while (isHighlightElement(outermost.parentNode) || isRuby(outermost.parentNode)) {
      outermost = outermost.parentNode!
    }
    const isReading = Boolean(piece.parentElement?.closest('rt, rp'))
    const before = latest.get(isReading)
    const isSameText =
      before && (outermost === before.end || outermost.previousSibling === before.end)
    const pieces = isSameText ? before.pieces : []
    if (!isSameText) {
      texts.push(pieces)
    }
    pieces.push(piece)
    latest.set(isReading, { pieces, end: outermost })
  }
  return texts
}

const isRuby = (node: Node | null): boolean => /^(RUBY|RB)$/.test(node?.nodeName ?? '')

function locate(pieces: Text[], character: number): DomPosition {
  let index = 0
  let offset = character
  while (offset >= pieces[index]!.length) {
    offset -= pieces[index++]!.length
  }
  return { node: pieces[index]!, offset }
}
