import { expect, test } from 'vitest'
import { getLanguageCode, getLanguageName } from '#/foundations/text/languageNames'
import { validateLanguageCode } from '#/other-clients/texts'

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

test('a code counts only as it is written', () => {
  const codes = ['en', 'nl_be', 'wuu', 'en-US', 'EN', 'fil', 'constructor']
  expect(codes.filter(validateLanguageCode)).toEqual(['en', 'nl_be', 'wuu'])
})

test('every name leads back to its code', () => {
  expect(['French', 'Chinese (Wu, Simplified)', 'Unknown'].map(getLanguageCode)).toEqual([
    'fr',
    'wuu',
    '',
  ])
})
