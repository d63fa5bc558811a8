import { expect, test } from 'vitest'
import { getLanguageCode, getLanguageName } from '#/foundations/text/languageNames'

test.each([
  ['en-US', 'English'],
  ['fil', 'Tagalog'],
  ['nl_be', 'Dutch (Belgium)'],
  ['xx', 'Unknown'],
  ['', 'Unknown'],
  ['Unknown', 'Unknown'],
])('the language "%s" is called %s', (code, name) => {
  expect(getLanguageName(code)).toBe(name)
})

test('every name leads back to its code', () => {
  expect(['French', 'Chinese (Wu, Simplified)', 'Unknown'].map(getLanguageCode)).toEqual([
    'fr',
    'wuu',
    '',
  ])
})
