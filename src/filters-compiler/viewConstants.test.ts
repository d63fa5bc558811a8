/*
 * Checks what is derived from a saved view: its badge, the one feed or tag it is about, the query
 * it selects by, and whether it may be edited or deleted. The feed and tag cases run through the
 * real parser, so they also depend on how it splits a query.
 */
import { expect, test } from 'vitest'
import { getTokens } from '#/filters-compiler/parser'
import {
  getFeedIdFromTokens,
  getFilterViewAbbreviationNameOrEmoji,
  getQueryOfView,
  getTagNameFromTokens,
  isAllowedToDeleteFilteredView,
  isAllowedToEditFilteredView,
} from '#/filters-compiler/viewConstants'

// An emoji wins wherever it stands. Otherwise two words give both initials, and a single word its
// first two characters, the second left as written.
test.each([
  ['Reading', 'Re'],
  ['my list', 'ML'],
  ['x', 'X'],
  ['To read 📚 soon', '📚'],
  ['👩‍🚀 space', '👩‍🚀'],
  ['2024 plans', '2P'],
  ['', 'NN'],
  [' ', 'NN'],
])('the badge of "%s" is %s', (name, badge) => {
  expect(getFilterViewAbbreviationNameOrEmoji(name)).toBe(badge)
})

test.each([
  ['rssSource:"a b"', 'a b', ''],
  ['RSS_source:a', 'a', ''],
  ['feed:true AND rssSource:"a"', 'a', ''],
  ['feed:true AND rssSource:a OR rssSource:b', '', ''],
  ['Tag:news', '', 'news'],
  ['tag:news AND tag:old', '', ''],
  ['tag__not:news', '', ''],
  // As the tag 12” is asked for: its list must not offer to remove the tag 12.
  ['tag:"12”"', '', ''],
  ['rssSource__not:a', '', ''],
])('%s is about the feed "%s" or the tag "%s"', (query, feedId, tagName) => {
  const tokens = getTokens(query)
  expect([getFeedIdFromTokens(tokens), getTagNameFromTokens(tokens)]).toEqual([feedId, tagName])
})

// Text with a quote or blank is never decoded. A lone url condition keeps its percent signs,
// unless an encoded AND, OR or opening quote shows that the whole query was encoded.
test.each([
  ['url:"k%C3%B6ln"', 'url:"k%C3%B6ln"'],
  ['url:k%C3%B6ln', 'url:k%C3%B6ln'],
  ['url:plaintext.example%20AND%20tag:writing', 'url:plaintext.example AND tag:writing'],
  ['url:%22plaintext.example%22', 'url:"plaintext.example"'],
  ['tag%3Anews%20AND%20title%3A%22k%C3%B6ln%22', 'tag:news AND title:"köln"'],
])('a view saved as %s selects %s', (query, selected) => {
  expect(getQueryOfView({ id: '1', query })).toBe(selected)
})

test('digests stay as they are, and a folder view follows its folder', () => {
  expect(['todays-digest', 'digest-1', '', '1'].map(isAllowedToDeleteFilteredView)).toEqual([
    false,
    false,
    true,
    true,
  ])
  expect(isAllowedToEditFilteredView({ id: '1', rssFolderId: '2' })).toBe(false)
  // Without a view there is neither a digest id nor a folder to forbid editing.
  expect(isAllowedToEditFilteredView(undefined)).toBe(true)
})
