/*
 * Draws pages as lines with places and sizes, and checks which of them removeRunningHeads takes
 * for heads and feet and which it leaves in the text. Most tests go through keep, which surrounds
 * the drawn lines with rows of filler and then drops the filler from the result. The filler
 * matters: its gaps set what counts as wide, and its ends decide whether the pages read as one
 * text.
 */
import { range } from 'lodash-es'
import { expect, test } from 'vitest'
import { type PageLine, removeRunningHeads } from './removeRunningHeads'

type Drawn = Partial<PageLine> & { text: string }

const LETTERS = 'abcdefghijklmnopqrstuvwxyz'

/** What is left of the lines around a text: before it, on each page, and after it. */
function keep(count: number, draw: (page: number) => Drawn[], end = ''): string[][] {
  const pages = range(1, count + 1).map((page) => {
    // The rows go from 700 down to 265, and the page's letter keeps any of them from repeating on
    // another page. Each page begins with a small letter and, without an end, stops amid a
    // sentence, so isOneText holds from three pages on.
    const text = range(30).map((row) => ({
      text: `of ${LETTERS[row]}${LETTERS[page]}, a long line with many more words, and others${end}`,
      bottom: 700 - row * 15,
    }))
    // Drawn lines may stand highest though they come last, as findRows sorts by height.
    return [...text, ...draw(page)].map(
      (line): PageLine => ({
        size: 12,
        left: 60,
        right: 300,
        bottom: 0,
        isSpread: false,
        page,
        ...line,
      }),
    )
  })
  return removeRunningHeads(pages).map((lines) =>
    lines.map(({ text }) => text).filter((text) => !text.includes('and others')),
  )
}

/**
 * This is 40 above the first row, more than the wide gap of 15 * 1.3 = 19.5. Words at 716 are only
 * 16 above it, so they need smaller letters to be a head, as 8 < 12 * 0.9.
 */
const HEAD = 740
/**
 * Below the 50 points under which isTitle finds no title.
 */
const FOOT = 40

// biome-ignore format: a table
test.each<[string, (page: number) => Drawn[]]>([
  ['a number', (page) => [{ text: `– ${page + 10} –`, bottom: FOOT }]],
  ['a number in large letters', (page) => [{ text: `${page}`, bottom: FOOT, size: 14 }]],
  ['the number of a preface', (page) => [{ text: ['iii', 'iv', 'v', 'vi', 'vii', 'viii', 'ix', 'x', 'xi'][page - 1]!, bottom: FOOT }]],
  ['an Arabic number', (page) => [{ text: String.fromCharCode(0x660 + page), bottom: FOOT }]],
  ['words', () => [{ text: 'The Long Water', bottom: HEAD }]],
  ['small words close to the text', () => [{ text: 'The Long Water', bottom: 716, size: 8 }]],
  ['words and a number in turn', (page) => [{ text: page % 2 ? `Salt ${page}` : `${page} The Long Water`, bottom: HEAD, isSpread: true }]],
  ['the words of a dictionary', (page) => [{ text: `${LETTERS[page]}ap ${page} ${LETTERS[page]}ow`, bottom: HEAD, isSpread: true }]],
  ['a chapter and its section', (page) => (page % 4 === 2 ? [] : [{ text: `CHAPTER ${page}. SALT ${page}.2. ${LETTERS[page]!.toUpperCase()} TRADE`, bottom: HEAD }])],
  ['a section and its chapter', (page) => (page % 4 === 2 ? [] : [{ text: `${page}.2. ${LETTERS[page]!.toUpperCase()} TRADE CHAPTER ${page}. SALT`, bottom: HEAD }])],
  ['several lines', (page) => [{ text: 'Report on Salt', bottom: HEAD + 12 }, { text: 'Draft', bottom: HEAD }, { text: `Page ${page} of 9`, bottom: FOOT }]],
  ['a number elsewhere where a chapter begins', (page) => [{ text: `${page}`, bottom: page === 5 ? FOOT : HEAD }]],
])('%s around the text of most pages is left out', (_, draw) => {
  // Index 5 is page 5, as index 0 has what comes before the first page.
  expect(keep(9, draw)[5]).toEqual([])
})

// biome-ignore format: a table
test.each<[string, (page: number) => Drawn[]]>([
  ['the title of a slide', () => [{ text: 'Results', bottom: HEAD, size: 20 }]],
  ['the head of a table', () => [{ text: 'Date Amount', bottom: 716 }]],
  ['the first row of a table', (page) => [{ text: `${page * 2} Apples ${page * 2}.50 Euro`, bottom: 716 }]],
  ['the number of a line', () => [{ text: '1', bottom: 700, left: 30 }]],
  ['a footnote', (page) => [{ text: `${page * 2} Ibid.`, bottom: FOOT }]],
  ['words on few pages', (page) => (page > 3 && page < 7 ? [{ text: 'Appendix', bottom: HEAD }] : [])],
  ['a form', () => range(6).map((row) => ({ text: `Field ${LETTERS[row]}`, bottom: HEAD + row * 20 }))],
])('%s stays', (_, draw) => {
  // Different rules keep these: letters of 20 aren't small beside 12 * 1.15, Appendix is on 3
  // pages where half of 9 is 4.5, and the form has more rows than MAX_ROWS.
  expect(keep(9, draw)[5]).toEqual(draw(5).map(({ text }) => text))
})

test.each([
  [{ left: 280 }, 'Day 5'],
  [{ isSpread: true }, '5 Porto'],
  [{}, 'Question 5'],
  [{}, '5 January 2026'],
])('a title that counts stays where each page has a text of its own: %j', (place, title) => {
  const draw = (page: number) => [{ text: title.replace('5', `${page}`), bottom: HEAD, ...place }]
  // The full stop ends a sentence on each page, so isOneText fails and isTitle takes the marks off
  // these lines. Without it the same lines are left out.
  expect(keep(9, draw, '.')[5]).toEqual([title])
  expect(keep(9, draw)[5]).toEqual([])
})

// "#5" has no words, so it counts as a title only because the pages are counted at the foot, as by
// "Acme | 7".
test.each([
  ['5 Name three uses of tar on a boat.  10', 'Write below.'],
  ['Question 5 (10 marks)', 'Name three uses of tar on a boat, and say which is best'],
  ['5. Januar', 'flour'],
  ['Week 5 Meal Plan', 'Soup of leeks'],
  ['#5', 'The boats come home across the bay,'],
])('what begins anew on each page stays, however it ends: %s', (title, text) => {
  const pages = range(1, 9).map((page) =>
    [title.replace('5', `${page}`), text, `Acme | ${page + 2}`].map(
      (text, row): PageLine => ({
        ...{ text, page, size: 12, left: 60, right: 300 },
        ...{ bottom: [HEAD, HEAD - 20, FOOT][row]!, isSpread: text.includes('  ') },
      }),
    ),
  )
  // The second line repeats and is marked as words, but findHeads stops at the title above it,
  // which has lost its mark.
  expect(removeRunningHeads(pages).slice(0, -1)).toEqual([[], ...pages.map((it) => it.slice(0, 2))])
})

test('words over the first page begin the text, and words under the last one end it', () => {
  const draw = (page: number) => [
    { text: `Page ${page} of 3`, bottom: FOOT },
    { text: 'Account 12', bottom: FOOT + 12 },
    { text: 'Acme Ltd', bottom: FOOT + 24 },
    { text: 'Statement', bottom: HEAD },
  ]
  // Feet are collected from the edge inwards, so they are reversed to read downwards. "Page 3 of
  // 3" is dropped as not worth reading.
  expect(keep(3, draw)).toEqual([['Statement'], [], [], [], ['Acme Ltd', 'Account 12']])
})

test('two pages are enough to tell their numbers, but not what else counts on', () => {
  const draw = (page: number) => [
    { text: `${page + 11}.03.2027`, bottom: HEAD },
    { text: `${page}`, bottom: FOOT },
  ]
  // The dates count on as well, but two pages are fewer than MIN_PAGES, and only a line that
  // isPageNumber accepts gets by with two.
  expect(keep(2, draw)).toEqual([[], ['12.03.2027'], ['13.03.2027'], []])
  expect(keep(1, draw)).toEqual([[], ['12.03.2027', '1'], []])
})
