import { expect, test } from 'vitest'
import { getHorizontalMargin } from '#/foundations/layout/getHorizontalMargin'
import {
  FontSizeNumberMobile,
  getNextTshirtSizeFromKeys,
  LineHeightNumberMobile,
} from '#/foundations/layout/typography'
import type { TshirtSize } from '#/foundations/screenEnums'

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
  expect(getHorizontalMargin('M', 1024, true)).toBe(160.5)
  expect(getHorizontalMargin('M', 2000, true)).toBe(160.5)
  expect(getHorizontalMargin('XL', 1024, true)).toBe(0)
  expect(getHorizontalMargin('XS', 1024, false)).toBe(0)
})
