/*
 * Checks the paging arithmetic with fixed measures, in which a card takes 96 + 1 + 10 = 107
 * pixels.
 */
import { expect, test } from 'vitest'
import { getCurrentPage, getPaging } from '#/lists/home/paging'

test('cards come to rest in pages', () => {
  const measures = { coverSize: 96, borderWidth: 1, margin: 10 }
  expect(getPaging(386, 1614, measures)).toEqual({ snapInterval: 349, pageCount: 5 })
  // The last offset, 1228, is 1614 - 386, the farthest that the strip scrolls.
  const pages = [0, 1, 349, 698, 1047, 1228].map((offset) => getCurrentPage(offset, 386, 5))
  expect(pages).toEqual([0, 1, 1, 2, 3, 4])
  expect(getCurrentPage(0, 386, 0)).toBe(0)
})
