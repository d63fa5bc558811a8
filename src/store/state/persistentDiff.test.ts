/*
 * Compares pairs of small trees with the operations expected between them: for members that JSON
 * would lose, for whole documents, and for a branch that both sides share.
 */
import { expect, test } from 'vitest'
import type { PersistentState } from '#/foundations/stateTypes'
import { diffPersistentState } from '#/store/state/persistentDiff'

const makeState = (rest: object = {}): PersistentState => ({
  settings: { defaultPage: 'library', documentLocations: ['feed', 'new', 'later', 'archive'] },
  ...rest,
})

test.each([
  [
    'a member that held undefined is new to everybody else',
    { filteredViews: { a: { name: 'A', splitBy: undefined } } },
    { filteredViews: { a: { name: 'A', splitBy: 'seen' } } },
    [{ op: 'add', path: '/filteredViews/a/splitBy', value: 'seen' }],
  ],
  [
    'and there is nothing to remove of it',
    { filteredViews: { a: { name: 'A', splitBy: undefined } } },
    { filteredViews: { a: { name: 'A' } } },
    [],
  ],
  [
    'a member set to undefined goes',
    { filteredViews: { 'a/b': { name: 'A' } } },
    { filteredViews: { 'a/b': undefined } },
    [{ op: 'remove', path: '/filteredViews/a~1b' }],
  ],
])('%s', (_, from, to, operations) => {
  // The casts let a case hold only the branch it is about.
  expect(diffPersistentState(from as object, to as object)).toEqual(operations)
})

test('a whole document goes without what belongs to this device, and the state keeps it', () => {
  const document = { id: 'a', category: 'article', title: 'A', localOnly: {}, content: '<p>' }
  // Unlike the article's, a highlight's content has to survive the removal; localOnly goes from
  // both.
  const highlight = { id: 'h', category: 'highlight', content: 'marked', localOnly: {} }
  const operations = diffPersistentState(
    { documents: {} } as object,
    {
      documents: { a: document, h: highlight },
    } as object,
  )
  expect(operations).toEqual([
    { op: 'add', path: '/documents/a', value: { id: 'a', category: 'article', title: 'A' } },
    {
      op: 'add',
      path: '/documents/h',
      value: { id: 'h', category: 'highlight', content: 'marked' },
    },
  ])
  // The removal worked on the copy inside the operation. Done on the tree's own object, it would
  // take the text out of the state.
  expect(document.content).toBe('<p>')
})

test('branches that both trees share are not looked into', () => {
  // A comparison has to list the keys to enter a branch, so this trap fails the test at that
  // moment.
  const shared = new Proxy({}, { ownKeys: () => expect.unreachable('compared what is the same') })
  const from = makeState({ filteredViews: shared, experience: 1 })
  // The spread keeps the same filteredViews reference, so only experience differs, 1 against 2.
  expect(diffPersistentState(from, { ...from, experience: 2 })).toHaveLength(1)
})
