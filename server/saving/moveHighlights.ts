import { groupBy, maxBy, once, range, sortedIndex } from 'lodash-es'
import { parseLikeBrowser } from '../content/contentDom'
import { countBefore, describePlace } from '../content/locateText'
import { sanitiseContent } from '../content/sanitiseContent'
import { getStart } from '../export/inReadingOrder'
import type { Document } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'

/** Enough to tell a word from all others like it, as far as a reader could. */
const MOST_AROUND = 1000
/** Such as a paragraph that now stands in the middle of the passage. */
const MOST_WRITTEN_IN = 1000

/** Letters at either end, by which such a passage is known again. */
const ENOUGH_AT_END = 30

const IN_WORD = /[\p{L}\p{N}]/gu

/** Without white space, which differs with the layout. */
interface Text {
  root: Node
  letters: string
  /** Of each letter, in the whole text. */
  offsets: number[]
}

/**
 * The place of a highlight is counted in the text that its device had. Where the page has grown since, the highlight
 * moves to the same sentence in the text as it is now.
 */
export function moveHighlights(draft: LibraryDraft, highlights: Document[]): void {
  const ofDocuments = groupBy(highlights.filter(isOnText), 'parent')
  for (const [documentId, ofDocument] of Object.entries(ofDocuments)) {
    const { parsed_doc_id, source_specific_data } = draft.readDocument(documentId) ?? {}
    const texts = draft.readTexts(String(parsed_doc_id))
    const grownAt = source_specific_data?.reparsed_at ?? 0
    const [now, ...earlier] = texts.map((html) => once(() => readText(html)))
    for (const highlight of earlier.length > 0 ? ofDocument : []) {
      const isOlder = highlight.saved_at < grownAt
      const text = findItsText(isOlder ? [...earlier, now!] : [now!, ...earlier], highlight)
      const isMoved = text && text !== now!()
      // Somebody may have corrected a comma or a quotation mark within it.
      const place =
        isMoved &&
        (follow(findWhole, highlight, text, now!()) ?? follow(findEnds, highlight, text, now!()))
      if (place) {
        const [first, last] = place
        Object.assign(draft.document(highlight.id)!, describePlace(now!().root, first, last + 1))
      }
    }
  }
}

/**
 * The last place of a reader and the furthest one move along. Their depth stays: it is compared with that of devices
 * that have yet to get the new text.
 */
export function moveReader(document: Document, before: string, now: string): void {
  const [from, to] = [readText(before), readText(now)]
  for (const position of [document.readingPosition, document.currentScrollPosition]) {
    const location = position?.serializedPosition
    // At the top is what is new.
    if (location && position.scrollDepth) {
      const start = findPlace(from, { location })
      // Behind the last letter there may be a picture.
      const place = from.letters[start] && findAgain(from.letters, start, 1, to.letters)
      if (typeof place === 'number' && place !== start) {
        const offset = to.offsets[place]!
        position.serializedPosition = describePlace(to.root, offset, offset).location.split(',')[0]!
      }
    }
  }
}

/** One that is only on a picture is found by that. */
const isOnText = ({ category, content, location }: Document): boolean =>
  category === 'highlight' &&
  typeof location === 'string' &&
  typeof content === 'string' &&
  toLetters(content) !== ''

const toLetters = (text: string): string => text.replace(/\s+/g, '')

function readText(html: string): Text {
  const root = parseLikeBrowser(sanitiseContent(html))
  const letters = [...(root.textContent ?? '').matchAll(/\S/g)]
  return { root, letters: letters.join(''), offsets: letters.map(({ index }) => index) }
}

/** The same word may stand at the same node of another text, but hardly with as many letters before it. */
function findItsText(texts: (() => Text)[], highlight: Document): Text | undefined {
  const isItsText = (text: () => Text) => hasWholeAtPlace(text(), highlight)
  const hasItsOffset = (text: () => Text) =>
    countLetters(text(), highlight.offset ?? 0) === findPlace(text(), highlight)
  const found =
    texts.find((it) => isItsText(it) && hasItsOffset(it)) ??
    texts.find(isItsText) ??
    texts.find((it) => hasItsOffset(it) && hasEndsAtPlace(it(), highlight))
  return found?.()
}

const hasWholeAtPlace = (text: Text, highlight: Document): boolean =>
  text.letters.startsWith(toLetters(highlight.content!), findPlace(text, highlight))

/** Of a passage that has moved before, and got a paragraph in its middle then. */
function hasEndsAtPlace(text: Text, highlight: Document): boolean {
  const letters = toLetters(highlight.content!)
  const there = text.letters.slice(findPlace(text, highlight), findEnd(text, highlight))
  const count = Math.min(ENOUGH_AT_END, Math.ceil(letters.length / 2))
  return there.startsWith(letters.slice(0, count)) && there.endsWith(letters.slice(-count))
}

const findPlace = (text: Text, place: Pick<Document, 'location'>): number =>
  countLetters(text, countBefore(text.root, getStart(place)))

const findEnd = (text: Text, { location = '' }: Document): number =>
  findPlace(text, { location: location.split(',')[1] })

const countLetters = ({ offsets }: Text, offset: number): number => sortedIndex(offsets, offset)

/** Of the first and the last letter. */
type Ends = [number, number]
type Find = (highlight: Document, from: Text, to: Text) => Ends | undefined

/** Its offsets in the other text, which may have other signs. */
function follow(find: Find, highlight: Document, from: Text, to: Text): Ends | undefined {
  const getOffsets = ({ offsets }: Text, ends?: Ends): Ends | undefined =>
    ends && [offsets[ends[0]]!, offsets[ends[1]]!]
  const found = getOffsets(to, find(highlight, from, to))
  const content = (highlight.content!.match(IN_WORD) ?? []).join('')
  if (found || !content) {
    return found
  }
  const words = leaveOutSigns(to)
  return getOffsets(words, find({ ...highlight, content }, leaveOutSigns(from), words))
}

function leaveOutSigns({ root, letters, offsets }: Text): Text {
  const places = [...letters.matchAll(IN_WORD)].flatMap(({ index, 0: letter }) =>
    range(index, index + letter.length),
  )
  return {
    root,
    letters: places.map((it) => letters[it]).join(''),
    offsets: places.map((it) => offsets[it]!),
  }
}

const measure = (highlight: Document, from: Text): { start: number; length: number } => {
  const start = findPlace(from, highlight)
  return hasWholeAtPlace(from, highlight)
    ? { start, length: toLetters(highlight.content!).length }
    : { start, length: findEnd(from, highlight) - start }
}

const findWhole: Find = (highlight, from, to) => {
  const { start, length } = measure(highlight, from)
  const whole = findAgain(from.letters, start, length, to.letters)
  return whole === undefined ? undefined : [whole, whole + length - 1]
}

/** Something may have been written in between. */
const findEnds: Find = (highlight, from, to) => {
  const { start, length } = measure(highlight, from)
  const [first, last] = [start, start + length - 1].map((at) =>
    findAgain(from.letters, at, 1, to.letters),
  )
  const writtenIn = (last ?? 0) - (first ?? 0) + 1 - length
  return first !== undefined && last !== undefined && writtenIn > 0 && writtenIn < MOST_WRITTEN_IN
    ? [first, last]
    : undefined
}

/** Where the letters stand that have the most of the same around them. */
function findAgain(from: string, start: number, length: number, to: string): number | undefined {
  const wanted = from.slice(start, start + length)
  const places: number[] = []
  for (let at = to.indexOf(wanted); at >= 0; at = to.indexOf(wanted, at + 1)) {
    places.push(at)
  }
  const countSame = (own: number, other: number, step: number) => {
    let count = 0
    while (count < MOST_AROUND && from[own] !== undefined && from[own] === to[other]) {
      count++
      own += step
      other += step
    }
    return count
  }
  return maxBy(
    places,
    (at) => countSame(start - 1, at - 1, -1) + countSame(start + length, at + length, 1),
  )
}
