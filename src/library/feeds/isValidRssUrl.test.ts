/*
 * Pins down which texts count as the address of a feed, with or without a protocol, and that
 * judging a very long text stays quick.
 */
import { expect, test } from 'vitest'
import { isValidRssUrl } from '#/library/feeds/isValidRssUrl'

// "http:news.example" has no slashes, so it passes only through the URL parser, while
// "news.example" passes only through the pattern.
test.each([
  ['news.example', true],
  ['a.b-c.example/feeds/new.posts-1.xml', true],
  ['feed://news.example/rss', true],
  ['10.0.0.1', true],
  ['NEWS.example:8080/a/b?x=1&y=2#top', true],
  ['http:news.example', true],
  ['feed:https://news.example/rss', true],
  ['news', false],
  ['news.e', false],
  ['-news.example', false],
  ['news-.example', false],
  ['my_news.example', false],
  ['news.example/new posts', false],
  ['news.example.', false],
  ['javascript:alert(1)', false],
  ['', false],
])('%s can be the address of a feed: %s', (text, isValid) => {
  expect(isValidRssUrl(text)).toBe(isValid)
})

test('a long text without dots is judged at once', () => {
  // Measures processor time, not time on the clock, so waiting for other processes doesn't count.
  // The values are in microseconds, so dividing by 1000 gives milliseconds.
  const before = process.cpuUsage()
  expect(isValidRssUrl(`${'a-b'.repeat(30_000)}!`)).toBe(false)
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(200)
})
