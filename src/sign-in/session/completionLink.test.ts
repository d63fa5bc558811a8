/*
 * Checks which addresses count as the completion link and what is read from them.
 */
import { expect, test } from 'vitest'
import { readCompletionLink } from '#/sign-in/session/completionLink'

// Parameters are decoded, the fragment is left out, and a missing one is null. A longer path or a
// link inside another address gives no result.
test.each([
  [
    'tallvane://--/doneauth?sessionid=abc&hasOnboarded=False',
    { sessionid: 'abc', hasOnboarded: 'False' },
  ],
  ['tallvane://--/doneauth/?sessionid=a%2Bb#top', { sessionid: 'a+b', hasOnboarded: null }],
  ['tallvane://--/doneauth', { sessionid: null, hasOnboarded: null }],
  ['tallvane://--/doneauthor?sessionid=abc', null],
  ['https://evil.example/?next=tallvane://--/doneauth?sessionid=abc', null],
  ['tallvane:///read/1?sessionid=abc', null],
])('%s', (url, expected) => {
  expect(readCompletionLink(url)).toEqual(expected)
})
