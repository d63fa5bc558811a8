/*
 * Checks the order in which `getTagChoice` lists tags and when it offers a new one. `choose`
 * supplies empty defaults and reduces the result to names.
 */
import { expect, test } from 'vitest'
import { getTagChoice } from '#/reading/panels/tags/tagChoice'

/**
 * The id is the name in lower case, which is what the keys of `topTags` are matched against.
 */
const makeTag = (name: string, totalCount = 1) => ({ id: name.toLowerCase(), name, totalCount })

type Tag = ReturnType<typeof makeTag>

const choose = (filterText: string, accountTags: Tag[], more = {}) => {
  const options = { topTags: new Map<string, string>(), tagNamesUsedRecently: [], ...more }
  const { tags, offersNewTag } = getTagChoice({ accountTags, filterText, ...options })
  return { names: tags.map(({ name }) => name), offersNewTag }
}

test('tags of the record come first, then recent ones, then frequent ones', () => {
  const accountTags = [
    makeTag('rare'),
    makeTag('alike b', 3),
    makeTag('alike a', 3),
    makeTag('frequent', 9),
    makeTag('Recent'),
    makeTag('most recent'),
    makeTag('own', 2),
    makeTag('own and recent'),
  ]
  const { names } = choose('', accountTags, {
    topTags: new Map([
      ['own', 'own'],
      ['own and recent', 'own and recent'],
      ['not counted yet', 'Not counted yet'],
    ]),
    tagNamesUsedRecently: ['most recent', 'own and recent', 'Recent', 'RARE'],
  })
  // Of the three top tags, only 'own and recent' was used recently; the other two tie there and go
  // by count, 2 before 0. 'RARE' doesn't lift 'rare', because recent names are compared exactly.
  expect(names).toEqual([
    'own and recent',
    'own',
    'Not counted yet',
    'most recent',
    'Recent',
    'frequent',
    'alike a',
    'alike b',
    'rare',
  ])
})

// A single space lists everything like an empty filter, yet offers a new tag, since the offer
// looks at the text as typed.
test.each([
  ['', ['Foo', 'bar'], false],
  ['FOO', ['Foo'], false],
  ['Fo', ['Foo'], true],
  ['Fóo', ['Foo'], true],
  ['a|b', [], true],
  [' ', ['Foo', 'bar'], true],
])('the filter "%s" lists %j, offers a new tag: %s', (filterText, names, offersNewTag) => {
  const accountTags = [makeTag('Foo', 2), makeTag('bar')]
  expect(choose(filterText, accountTags)).toEqual({ names, offersNewTag })
})
