/*
 * Checks the order of the views for manual sorting, by name, and by documents with and without
 * counts.
 */
import { expect, test } from 'vitest'
import { SortOrder } from '#/foundations/documents/documentEnums'
import { TableSortKey } from '#/foundations/screenEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { orderViews } from '#/library/search/orderViews'

/**
 * The id equals the name, so the counts below can be keyed by name.
 */
const views = ['🦉 Owls', 'foxes', 'Bears'].map((name) => ({ id: name, name }) as FilteredView)

// In the last case the owls have no count and are taken as 0, so 2, 1, 0 puts them at the end.
test.each([
  [TableSortKey.Manual, SortOrder.Asc, undefined, ['🦉 Owls', 'foxes', 'Bears']],
  [TableSortKey.Name, SortOrder.Asc, undefined, ['Bears', 'foxes', '🦉 Owls']],
  [TableSortKey.Documents, SortOrder.Desc, undefined, ['🦉 Owls', 'foxes', 'Bears']],
  [TableSortKey.Documents, SortOrder.Desc, { Bears: 2, foxes: 1 }, ['Bears', 'foxes', '🦉 Owls']],
])('by %s %s, with the counts %j', (key, order, counts, names) => {
  expect(orderViews(views, key, order, counts).map(({ name }) => name)).toEqual(names)
})
