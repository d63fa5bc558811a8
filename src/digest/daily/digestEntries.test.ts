/*
 * Checks how a view's ids become pages, how the header counts them, and on which page a resting
 * pager is taken to be. Most cases go through `read`, which builds the smallest view that the
 * reader accepts.
 */
import { expect, test } from 'vitest'
import { getStep, readDigestEntries, TITLE_CARD } from '#/digest/daily/digestEntries'
import { getSettledPage } from '#/digest/pager/pageGeometry'
import type { FilteredView } from '#/foundations/stateTypes'

const read = (
  manualOverride: string[] | undefined,
  feedDocsLength?: number,
  goneIds: string[] = [],
) =>
  readDigestEntries(
    { sortRules: [{ manualOverride }], extraData: { feedDocsLength } } as unknown as FilteredView,
    goneIds,
  )

// A feed length beyond the ids is cut to their number, so 5 puts the title card last; 0 and a
// missing length give none.
test.each([
  [['a', 'b'], 1, ['a', TITLE_CARD, 'b']],
  [['a', 'b'], 5, ['a', 'b', TITLE_CARD]],
  [['a', 'b'], 0, ['a', 'b']],
  [['a', 'b'], undefined, ['a', 'b']],
  [[], 3, []],
])('%j with %s from the feed has the pages %j', (ids, feedLength, pages) => {
  expect(read(ids, feedLength).entries).toEqual(pages)
})

// The whole digest is a, b, title card, c, d, with the end at 5. Without a and b the title card
// would come first and is dropped, so c is page 0 at place 3.
test.each([
  [['a'], ['b', TITLE_CARD, 'c', 'd'], [1, 2, 3, 4, 5]],
  [
    ['b', 'c'],
    ['a', TITLE_CARD, 'd'],
    [0, 2, 4, 5],
  ],
  [
    ['a', 'b'],
    ['c', 'd'],
    [3, 4, 5],
  ],
])(
  'without %j, the pages are %j, at their places in the whole digest',
  (goneIds, pages, places) => {
    const { entries, ...rest } = read([...'abcd'], 2, goneIds)
    expect([entries, rest.places]).toEqual([pages, places])
    expect(rest.laterDocStartIndex).toBe(Math.max(0, pages.indexOf(TITLE_CARD)))
  },
)

test('a view without an order of its own is no digest', () => {
  expect(() => read(undefined)).toThrow('No manual override')
})

// The pages are a, b, title card, c, d, e. Page 5 is 5 - 2 = 3 of 6 - 2 - 1 = 3.
test.each([
  [2, 0, 'feed: Review Feed 1 / 2'],
  [2, 2, 'later: Revisit Later'],
  [2, 3, 'later: Revisit Later 1 / 3'],
  [2, 5, 'later: Revisit Later 3 / 3'],
  [2, 6, 'end: Daily Digest'],
  [0, 1, 'start: Daily Digest'],
])('with %i of five from the feed, page %i is "%s"', (feedLength, page, header) => {
  const { step, title, counter = '' } = getStep(page, read([...'abcde'], feedLength))
  expect(`${step}: ${title} ${counter}`.trim()).toBe(header)
})

// Page 3 lies at 2550, and a fraction to either side still counts as it; 85 further is already
// page 4.
test.each([
  [2550.3, 3],
  [2549.7, 3],
  [2635, 4],
  [-20, 0],
])('a pager that rests at %d is on page %i', (offset, page) => {
  expect(getSettledPage(offset, 850)).toBe(page)
})
