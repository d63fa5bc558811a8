/*
 * Checks stepping through the reading settings' tables and the margin arithmetic of the reading
 * page.
 */
import { expect, test } from 'vitest'
import { getHorizontalMargin } from '#/foundations/layout/getHorizontalMargin'
import {
  FontSizeNumberMobile,
  getNextTshirtSizeFromKeys,
  LineHeightNumberMobile,
} from '#/foundations/layout/typography'
import type { TshirtSize } from '#/foundations/screenEnums'

// A missing direction means one step on. `5XL` is no key of the line heights, so the result is the
// first key, whatever the direction.
test.each<[object, TshirtSize, number | undefined, TshirtSize]>([
  [FontSizeNumberMobile, 'XS', undefined, 'S'],
  [FontSizeNumberMobile, 'XS', -1, '2XS'],
  [FontSizeNumberMobile, '20XL', 1, '20XL'],
  [FontSizeNumberMobile, '9XS', -1, '9XS'],
  [LineHeightNumberMobile, '5XL', -1, '4XS'],
])('%#: from %3$s', (table, currentSize, direction, next) => {
  const keys = Object.keys(table) as TshirtSize[]
  expect(getNextTshirtSizeFromKeys({ keys, currentSize, direction })).toBe(next)
})

test('only tablets have a margin, the less the wider the page', () => {
  const tablet = { isTablet: true }
  // The room is 1024 - 2 * 16 = 992 and M has the share 2 / 4, so the margin is 0.5 * (992 - 350)
  // / 2 = 160.5. A screen of 2000 is capped at 1024 and gives the same.
  expect(getHorizontalMargin('M', 1024, tablet)).toBe(160.5)
  expect(getHorizontalMargin('M', 2000, tablet)).toBe(160.5)
  expect(getHorizontalMargin('XL', 1024, tablet)).toBe(0)
  expect(getHorizontalMargin('XS', 1024, { isTablet: false })).toBe(0)
})

test('each step of the page width shows, also where long lines are cut down', () => {
  const getTextWidth = (step: TshirtSize) =>
    968 - 2 * getHorizontalMargin(step, 1000, { isTablet: true, widestText: 720 })
  expect((['XS', 'S', 'M', 'L', 'XL'] as const).map(getTextWidth)).toEqual([
    350, 442.5, 535, 627.5, 720,
  ])
})
