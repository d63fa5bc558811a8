import { expect, test } from 'vitest'
import type { FilteredView } from '#/foundations/stateTypes'
import { getInitials, getViewsByTagId } from '#/other-clients/libraryHooks'

const makeViews = (...views: (Partial<FilteredView> & { id: string })[]) =>
  Object.fromEntries(views.map((view) => [view.id, { name: view.id, query: '*', ...view }]))

test('views are found by the tags that their queries name', () => {
  const views = makeViews(
    { id: 'quoted', query: 'tag:"To Read" AND in:later' },
    { id: 'plain', query: 'TAG:art' },
    { id: 'object', query: 'tag:constructor' },
    { id: 'none', query: 'art' },
  )
  expect(getViewsByTagId(views, ['art', 'to read', 'unused', 'constructor'])).toEqual({
    art: [views.plain],
    'to read': [views.quoted],
    constructor: [views.object],
  })
})

test.each([
  ['mary ann', undefined, 'MA'],
  ['Ann', 'Lee', 'AL'],
  ['', 'Lee', null],
])('the initials of %s %s are %s', (firstName, lastName, initials) => {
  expect(getInitials(firstName, lastName)).toBe(initials)
})
