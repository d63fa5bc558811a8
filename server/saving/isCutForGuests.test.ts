/*
 * Runs whole pages through extractArticle to see when a text counts as cut: it must be marked as
 * paid and also be too short. With 2000 words stated the limit is 1000, so 300 are a beginning;
 * with 100 it is 50, so 90 are whole. Without a stated count it is 200.
 */
import { expect, test } from 'vitest'
import { extractArticle } from './extractArticle'

const free = '<script type="application/ld+json">{"@type":"NewsArticle"}</script>'
const paid = '<meta property="article:content_tier" content="locked">'
const inData = (wordCount?: number, type = 'NewsArticle') =>
  `<script type="application/ld+json">${JSON.stringify({
    '@graph': [{ '@type': type, isAccessibleForFree: 'False', wordCount }],
  })}</script>`

test.each([
  ['the beginning of a paid article', inData(), 20, true],
  ['the beginning, where only the head tells', paid, 20, true],
  ['a paid article that the page has whole', inData(), 300, false],
  ['the long beginning of a longer one', inData(2000), 300, true],
  ['a short one, whole', inData(100), 90, false],
  ['the text on a concert', inData(undefined, 'MusicEvent'), 20, false],
  ['a short text for everybody', free, 20, false],
])('knows whether subscribers get more than %s', (_, head, count, isCut) => {
  // The sentence has six words, so a count of 20 gives four of them, 24 words.
  const text = `<p>${'The quay is shut for now. '.repeat(Math.ceil(count / 6))}</p>`
  const page = `<head><title>Quay</title>${head}</head><article><h1>Quay</h1>${text}</article>`
  expect(extractArticle(page, 'https://paper.example/quay')!.isCut).toBe(isCut)
})
