/*
 * Checks a recursive walk built with matchWithDefault, over a parsed query and over a missing
 * tree.
 */
import { expect, test } from 'vitest'
import { type FilterQueryAst, parseFromQuery } from '#/filters-compiler/parser'
import { matchWithDefault } from '#/other-clients/queryLanguage'

test('a tree is walked by its kinds of nodes, and a missing one is nothing', () => {
  // The type is written out because getTags refers to itself in its own initializer.
  const getTags: (ast: FilterQueryAst | undefined) => string[] = matchWithDefault(
    {
      field: ({ value }) => [String(value)],
      logical: ({ left, right }) => [...getTags(left), ...getTags(right)],
    },
    [],
  )
  expect(getTags(parseFromQuery('(tag:a OR tag:b) AND tag:c').ast)).toEqual(['a', 'b', 'c'])
  expect(getTags(undefined)).toEqual([])
})
