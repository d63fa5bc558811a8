/*
 * Checks which language codes are accepted as written, and when two addresses count as the same
 * page.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { areUrlsEqual, validateLanguageCode } from '#/other-clients/texts'

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test('a code counts only as it is written', () => {
  // 'en-US' and 'EN' fail on their form, while 'constructor' would slip through a lookup that also
  // sees inherited properties.
  const codes = ['en', 'nl_be', 'wuu', 'en-US', 'EN', 'fil', 'constructor']
  expect(codes.filter(validateLanguageCode)).toEqual(['en', 'nl_be', 'wuu'])
})

test.each([
  ['http://www.a.example/b?x=1&y=2#top', 'https://a.example/b/?y=2&x=1&fbclid=3', true],
  ['https://a.example/b', 'https://a.example/c', false],
  ['https://a.example/#/one', 'https://a.example/#/two', false],
  ['same text', 'same text', true],
  ['no address', 'https://a.example/', false],
  ['https://a.example/', 'no address', false],
])('%s and %s lead to the same page: %s', (a, b, isEqual) => {
  expect(areUrlsEqual(a, b)).toBe(isEqual)
})
