/*
 * Checks how a search snippet is cut into runs, how the text before the first match is shortened,
 * and when an author match may be shown. The helper parse wraps matched text in an array, so
 * expected values show at a glance which runs are matches.
 */
import { expect, test, vi } from 'vitest'
import { bringMatchIntoView, getAuthorMatch, parseSearchMatch } from '#/lists/row/searchMatch'
import { fromIndexedText, toIndexedText } from '#/search/extractTextContent'

/**
 * Shared and not cleared here: the test that expects no call has to run before those that cause
 * one.
 */
const report = vi.fn()
const parse = (snippet: string) =>
  parseSearchMatch(snippet, report).map(({ text, isMatch }) => (isMatch ? [text] : text))

test('matched words are set off, and everything else stays', () => {
  expect(parse('a <mark>new</mark> day, 1 &lt; 2 <mark>too</mark>')).toEqual([
    'a ',
    ['new'],
    ' day, 1 < 2 ',
    ['too'],
  ])
  expect(report).not.toHaveBeenCalled()
})

test('an element that search results never have is left out and reported', () => {
  expect(parse('plain <em>loud</em> end')).toEqual(['plain ', ' end'])
  // The position is the number of runs so far, here just "plain ".
  expect(report).toHaveBeenCalledWith(1)
})

// The lead has 14 characters and the match 3, so 17 fits. With 16, 10 remain after the match and
// the dots, which "two three " fills exactly.
test.each([
  ['one two three <mark>owl</mark> five', 17, 'one two three owl five'],
  ['one two three <mark>owl</mark> five', 16, '...two three owl five'],
  ['one two three <mark>owl</mark> five', 15, '...three owl five'],
  ['one two three <mark>owl</mark> five', 2, '...owl five'],
  ['一二三四五六、<mark>梟</mark>', 7, '...五六、梟'],
  ['one two three', 5, 'one two three'],
])('%s, with room for %i characters', (snippet, room, shown) => {
  const runs = bringMatchIntoView(parseSearchMatch(snippet, report), room)
  expect(runs.map(({ text }) => text).join('')).toBe(shown)
})

test.each([
  ['Søren O’Brien', 'Søren O’Brien', true],
  ['Søren O’Brien', 'Søren O’Brien-Owl', false],
  [null, 'Søren', false],
])('the author was %s as it was searched, and is %s', (searched, author, isShown) => {
  const matches = { author: searched && fromIndexedText(toIndexedText(searched)), author_match: '' }
  expect(getAuthorMatch(matches, author)).toBe(isShown ? '' : undefined)
})
