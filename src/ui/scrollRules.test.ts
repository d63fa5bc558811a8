// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { isTitleShownAt } from '#/ui/header/PageHeader'
import { followScroll } from '#/ui/header/useListScrollingDown'
import { getRowWindow } from '#/ui/sheet/VirtualizedBottomSheetList'

test('the small title of a header shows once the large one has scrolled away', () => {
  // Feeds each answer into the next call, because the result depends on whether the title was
  // shown before: 38 gives false at first and true after 38.5.
  const follow = (offsets: number[], maxScroll: number) => {
    let isShown = false
    return offsets.map((offset) => (isShown = isTitleShownAt(offset, maxScroll, isShown)))
  }
  expect(follow([38, 38.5, 38, 37.5], 50)).toEqual([false, true, true, false])
  // A large title that is no higher than the margin must not leave the small one at the top.
  expect(follow([1, 0], 12)).toEqual([true, false])
})

test('bars hide on the way down and come back after more than a slip up', () => {
  let direction = { isDown: false, reference: 0 }
  const seen = [0, 10, 9, 8, 7.9, 8, -20].map((offset) => {
    direction = followScroll(direction, offset)
    return direction.isDown
  })
  // From the furthest point, 10, going back to 8 still counts as down, while 7.9 is more than 2
  // back and turns it. The -20, above the top, leaves the answer as it was.
  expect(seen).toEqual([false, true, true, true, false, true, true])
})

test.each([
  ['resting', 400, { firstRow: 0, endRow: 42 }],
  ['scrolled far', -5700, { firstRow: 65, endRow: 135 }],
])('a %s sheet mounts the rows around its position', (_name, position, rows) => {
  // 5700 / 57 is row 100, and 35 rows either way give 65 to 135. 400 / 57 is about 7, so the end
  // is 42 and the start stops at 0.
  expect(getRowWindow(position, 57, 35)).toEqual(rows)
})
