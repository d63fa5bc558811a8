import { expect, test } from 'vitest'
import { identifyFeed } from '#/foundations/text/identifyFeed'

test.each([
  'site.example/feed ',
  'http://site.example/feed',
  'HTTPS://Site.example/feed',
  'feed:site.example/feed',
  'feed://http://site.example/feed',
])('"%s" leads to the feed of the site', (address) => {
  expect(identifyFeed(address)).toBe(identifyFeed('https://site.example/feed'))
})

test.each([
  'https://site.example/feed/',
  'https://site.example/Feed',
  'https://site.example/feed?tag=tea',
  'https://site.example:8080/feed',
  'https://ann:secret@site.example/feed',
  'https://www.site.example/feed',
])('%s may lead to another one', (address) => {
  expect(identifyFeed(address)).not.toBe(identifyFeed('https://site.example/feed'))
})

test('a site without a path is one address, with a slash or without', () => {
  expect(identifyFeed('site.example')).toBe(identifyFeed('https://site.example/'))
})

test('what is no address stays what it is', () => {
  expect(identifyFeed(' two words ')).toBe('two words')
})
