/*
 * Checks how flat headings become a tree by their levels, and which of them show for a given set
 * of unfolded branches.
 */
import { expect, test } from 'vitest'
import {
  convertTocItemsToNodes,
  getAncestors,
  getVisibleNodes,
} from '#/reading/panels/contents/tocNodes'

/**
 * The ids are the indices as text, so expected parents can be read off the list of levels.
 */
const makeNodes = (levels: number[]) =>
  convertTocItemsToNodes(
    levels.map((headingLevel, index) => ({ id: `${index}`, headingLevel, headingDisplay: '' })),
  )

test.each([
  ['a skipped level', [1, 3, 3, 2], [null, 0, 0, 0]],
  ['no top level', [2, 3, 2], [null, 0, null]],
  ['a first heading deeper than the next', [3, 2, 3, 1], [null, null, 1, null]],
])('parents with %s', (_, levels, parents) => {
  // For levels 3, 2, 3, 1 the second heading closes the first, the third falls under the second,
  // and the last closes them all.
  expect(makeNodes(levels).map(({ parentIndex }) => parentIndex)).toEqual(parents)
})

test('a heading shows when every branch above it is unfolded', () => {
  const nodes = makeNodes([1, 2, 3, 2, 1])
  expect(getVisibleNodes(nodes, new Set())).toEqual([0, 4])
  // Heading 1 is unfolded but sits in the folded branch 0, so its child 2 stays hidden.
  expect(getVisibleNodes(nodes, new Set([1]))).toEqual([0, 4])
  expect(getVisibleNodes(nodes, new Set([0]))).toEqual([0, 1, 3, 4])
  expect(getVisibleNodes(nodes, new Set(getAncestors(nodes, 2)))).toEqual([0, 1, 2, 3, 4])
})
