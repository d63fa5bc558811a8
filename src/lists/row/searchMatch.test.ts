import { expect, test, vi } from 'vitest'
import { parseSearchMatch } from '#/lists/row/searchMatch'

const report = vi.fn()
const parse = (snippet: string) =>
  parseSearchMatch(snippet, report).map(({ text, isMatch }) => (isMatch ? [text] : text))

test('matched words are set off, and everything else stays', () => {
  expect(parse('a <mark>new</mark> day, 1 < 2 <mark>too</mark>')).toEqual([
    'a ',
    ['new'],
    ' day, 1 < 2 ',
    ['too'],
  ])
  expect(report).not.toHaveBeenCalled()
})

test('an element that search results never have is left out and reported', () => {
  expect(parse('plain <em>loud</em> end')).toEqual(['plain ', ' end'])
  expect(report).toHaveBeenCalledWith(1)
})
