/*
 * Checks how texts are cut into words, searched, compared with what is typed, and put in the
 * plural. The words are tested both with the engine's segmenter and with an empty Intl in its
 * place, which leaves only the plain rule.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { FuseSearch, getWords, holdsTyped, pluralize } from '#/foundations/text/text'

// Otherwise the empty Intl would stay for the tests that follow.
afterEach(() => vi.unstubAllGlobals())

test.each([
  ['Hello, big world', undefined, ['Hello', 'big', 'world']],
  ['Hello world', 'unknown', ['Hello', 'world']],
  // Without a valid language only the plain rule is left.
  ['Hello, world', 'not a language', ['Hello,', 'world']],
])('the words of "%s" in %s', (text, language, words) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(getWords(text, language)).toEqual(words)
})

test.each([
  ['  one two ', ['one', 'two']],
  ['漢字', ['漢', '字']],
  ['one，two', ['one', '，', 'two']],
  ['one—two', ['one', '—', 'two']],
  ['one\ntwo', ['one\ntwo']],
  ['', []],
])('on an engine without a segmenter, "%s" is %j', (text, words) => {
  vi.stubGlobal('Intl', {})
  // Split also returns what its pattern captures, so ideographs and dashes stay as pieces while
  // blanks vanish. A line break is no separator here.
  expect(getWords(text)).toEqual(words)
})

test('a typed text finds the items that nearly match, best first', () => {
  const tags = [{ name: 'unread' }, { name: 'reading' }, { name: 'cooking' }]
  expect(FuseSearch(tags, 'reding', ['name'])).toEqual([{ name: 'reading' }])
  expect(FuseSearch(tags, 'read', ['name']).map(({ name }) => name)).toEqual(['reading', 'unread'])
  expect(FuseSearch(tags, '', ['name'])).toBe(tags)
  // Only the first 32 letters are searched for.
  expect(FuseSearch(tags, 'x'.repeat(100), ['name'])).toEqual([])
})

test.each([
  ['도서관', '도서', true],
  ['İstanbul', 'ist', true],
  ['Ёлка', 'елка', true],
  ['हिन्दी', 'हिन', true],
  ['Economía familiar', 'economia', true],
  ['Cafe', 'café', true],
  ['Łódź, Đà Nẵng, Αθήνα', 'lodz, da nang, αθηνα', true],
  ['Мой', 'мои', false],
  ['Deep Work', 'WORK', true],
  ['Deep Work', '', true],
  [undefined, '', false],
  ['cooking', 'cooking ', true],
  ['cooking', 'cook ing', false],
  ['cooking', ' cooking', false],
  ['Mum’s recipes', "mum's", true],
  ["Mum's recipes", 'mum’s', true],
  ['Oʻzbekiston', "o'zbek", true],
])('%s holds the typed "%s": %s', (text, typed, isHeld) => {
  // Accents may be signs of their own in either text, so each side is decomposed in turn. An
  // undefined text holds nothing, not even an empty one.
  expect(holdsTyped(text?.normalize('NFD'), typed)).toBe(isHeld)
  expect(holdsTyped(text, typed.normalize('NFD'))).toBe(isHeld)
})

test('there is one file, and there are 0 files', () => {
  expect([pluralize('file', 1), pluralize('file', 0), pluralize('file')]).toEqual([
    'file',
    'files',
    'files',
  ])
})
