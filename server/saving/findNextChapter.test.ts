/*
 * Checks that an extracted chapter closes with one link to the next chapter, taken from the bar
 * around the article, and that a link to another host, a longer name or a link already in the text
 * adds none.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

const PROSE = '<p>Nobody on the quay would say for how long the ferry had to wait.</p>'.repeat(9)

const extract = (text: string, bar: string) =>
  extractArticle(
    `<title>Fog</title><main>${bar}<article><h1>Fog</h1>${text}</article>${bar}</main>`,
    'https://site.example/s/1/1',
  )!.html

test.each([
  ['<ul class="actions"><li><a href="/s/1/2#text">Next <br>Chapter →</a></li></ul>', '/s/1/2#text'],
  ['<nav><a href="/s/1/">目次</a><a href="/s/1/2">次へ</a></nav>', '/s/1/2'],
  ['<nav><a href="https://books.example/">Next Chapter</a></nav>', undefined],
  ['<nav><a href="/s/1/2">Next Chapter Books</a></nav>', undefined],
])('a chapter ends with the link to the next one, whatever holds it: %s', (bar, address) => {
  // Splits where a paragraph is followed by one that begins with a link; without such an ending,
  // "end" is undefined and so is the address.
  const [text, end] = extract(PROSE, bar).split(/(?<=<\/p>)(?=<p><a)/)
  expect(text).toBe(PROSE)
  expect(end?.match(/href="https:\/\/site.example([^"]*)/)?.[1]).toBe(address)
})

test('a chapter whose text leads to the next one does so once', () => {
  const link = '<p><a href="/s/1/2">Next Chapter</a></p>'
  expect(extract(PROSE + link, '').match(/Next Chapter/g)).toHaveLength(1)
})
