/*
 * Checks the rules of the info panel: which feed a document belongs to, what the subscription
 * button does, how handles are made and which documents a filter link lists. The filter tests do
 * not compare query strings. They compile the query through isListedBy and try it on small
 * documents, so they cover the way from the link's text to the match.
 */
import { expect, test } from 'vitest'
import { compileSelector } from '#/database/storage/conditions'
import { computeIndexFields } from '#/database/writes/indexFields'
import { convertQueryToDatabaseQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { Document } from '#/foundations/documents/documentTypes'
import type { RssFeed } from '#/foundations/stateTypes'
import { getDocumentAuthorHandle } from '#/reading/panels/info/authorHandle'
import { findFeedOfDocument } from '#/reading/panels/info/feedOfDocument'
import { makeFilterQuery, makeLanguageQuery } from '#/reading/panels/info/filterLinks'
import { getSubscriptionStep } from '#/reading/panels/info/subscription'

const feed = (url: string): RssFeed => ({ url, name: 'Name' })
/**
 * "moved" is stored under an address with a trailing slash and keeps the other one in other_urls,
 * while its site names the latter.
 */
const KNOWN_FEEDS = {
  storedFeeds: {
    mine: feed('https://mine.example/feed'),
    sub: feed('https://ada.substack.com/feed'),
    moved: { ...feed('https://moved.example/feed/'), other_urls: ['https://moved.example/feed'] },
  },
  feedsOfSites: {
    'mine.example': feed('https://mine.example/feed'),
    'other.example': feed('https://other.example/feed'),
    'none.example': null,
    'moved.example': feed('https://moved.example/feed'),
  },
}

// The columns are the title, the category, the address, the rss_feed id, then the expected feed
// address and stored id. In the second row "gone" is not stored, so the feed known for
// other.example is found instead.
test.each([
  [
    'a feed of the person',
    'rss',
    'https://x.example/1',
    'mine',
    'https://mine.example/feed',
    'mine',
  ],
  [
    'a feed since removed',
    'rss',
    'https://other.example/1',
    'gone',
    'https://other.example/feed',
    undefined,
  ],
  [
    'a site whose feed is stored',
    'article',
    'https://www.mine.example/1',
    undefined,
    'https://mine.example/feed',
    'mine',
  ],
  ['a site without a feed', 'article', 'https://none.example/1', undefined, undefined, undefined],
  [
    'an author’s page',
    'article',
    'https://medium.com/@ada/a-post-1',
    undefined,
    'https://medium.com/feed/@ada',
    undefined,
  ],
  [
    'an author’s own host',
    'article',
    'https://ada.medium.com/a-post-1',
    undefined,
    'https://ada.medium.com/feed',
    undefined,
  ],
  [
    'a stored newsletter',
    'article',
    'https://ada.substack.com/p/one',
    undefined,
    'https://ada.substack.com/feed',
    'sub',
  ],
  [
    'a site that names a subscribed feed where it was',
    'article',
    'https://moved.example/1',
    undefined,
    'https://moved.example/feed/',
    'moved',
  ],
  ['a book', 'epub', 'https://mine.example/1', undefined, undefined, undefined],
])('the feed of %s', (_, category, url, rss_feed, feedUrl, storedFeedId) => {
  const doc = { category, url, source_specific_data: { rss_feed } } as Document
  const found = findFeedOfDocument(doc, KNOWN_FEEDS)
  expect([found.possibleRss?.url, found.storedFeedId]).toEqual([feedUrl, storedFeedId])
})

test('the feed that the page names goes before the one of another site on its host', () => {
  const site_feed = feed('https://other.example/ada/feed')
  const doc = { category: 'article', url: 'https://other.example/ada/1' } as Document
  const found = findFeedOfDocument({ ...doc, source_specific_data: { site_feed } }, KNOWN_FEEDS)
  expect(found.possibleRss).toBe(site_feed)
})

const possibleRss = feed('https://a.example/feed')
test.each([
  ['add-feed', { possibleRss }],
  ['remove-feed', { possibleRss, storedFeedId: 'a' }],
  ['subscribe-to-sender', { senderAddress: 'ada@ombrel.example' }],
  ['remove-sender', { senderAddress: 'ada@ombrel.example', isSubscribedToSender: true }],
  [null, {}],
])('the subscription button: %s', (step, subscription) => {
  // Stands for a document with nothing to subscribe to; the rows override just what matters to
  // them, and the empty one expects null.
  const none = { possibleRss: null, senderAddress: '', isSubscribedToSender: false }
  expect(getSubscriptionStep({ ...none, ...subscription })).toBe(step)
})

// In the second row, the author is a URL and gives its host's first label; in the third, the
// screen name goes before the author; the last has neither and gets the fallback.
test.each([
  ['@AdaLovelace', { author: 'Ada Lovelace' }],
  ['@slowatlas', { author: 'https://www.slowatlas.example/about' }],
  [
    '@ada_l',
    { author: 'Ada', source_specific_data: { tweet: { author_twitter_screen_name: 'ada_l' } } },
  ],
  ['@corvalen', {}],
])('the handle %s', (handle, doc) => {
  expect(getDocumentAuthorHandle({ category: 'article', ...doc } as Document)).toBe(handle)
})

// Quotation marks split a name into parts that must all match: the second becomes author:"Dwayne "
// AND author:"The Rock" AND author:" Johnson". The fourth holds text that reads like query syntax
// and has to stay part of the name.
test.each([
  'Somebody With A Very Long Name',
  'Dwayne "The Rock" Johnson',
  '“Weird” Al',
  'Ada "Ace" or tag:x',
  // In lower case its first letter is two.
  'İsmail Hakkı Baltacıoğlu',
  'İsmail "Hakkı" Baltacıoğlu',
])('the list of the author %s holds what they wrote, and nothing else', (author) => {
  // The first shares single words with some of the names and carries the tag x, so it would be
  // listed if "or tag:x" were read as a condition.
  const others = [
    { author: 'Dwayne Al Ada', tags: { x: { name: 'x', created: 0 } } },
    // Another one whose name begins alike.
    { author: `${author.slice(0, -1)}-Jones` },
  ]
  expect([{ author }, ...others].map(isListedBy(makeFilterQuery('author', author)))).toEqual([
    true,
    false,
    false,
  ])
})

// Up to four letters make an exact condition, author__exact:"AP". A partial match would also take
// "Capote", and the case of the letters must still not matter.
test('the list of an author with a short name holds no longer ones', () => {
  const authors = ['AP', 'ap', 'Truman Capote']
  const isListed = isListedBy(makeFilterQuery('author', 'AP'))
  expect(authors.filter((author) => isListed({ author }))).toEqual(['AP', 'ap'])
})

// "soft.com" ends in "ft.com" and must stay out of the first list. The bare "ft" is the looser
// case, where soft.com is expected too.
test.each([
  ['ft.com', ['https://www.ft.com/a', 'http://ft.com']],
  ['ft.com/a', ['https://www.ft.com/a']],
  ['ft', ['https://www.ft.com/a', 'http://ft.com', 'https://soft.com/a']],
])('the list of the domain %s holds no page of a site whose name ends alike', (domain, listed) => {
  const urls = ['https://www.ft.com/a', 'http://ft.com', 'https://soft.com/a']
  const isListed = isListedBy(makeFilterQuery('domain', domain))
  expect(urls.filter((url) => isListed({ url }))).toEqual(listed)
})

// The query is made from the trimmed name, so the space and the line break at its end do not reach
// the condition.
test('the list of an author who was stored with a line break holds their other documents', () => {
  expect(isListedBy(makeFilterQuery('author', 'Mikael Aalto \n'))({ author: 'Mikael Aalto' })).toBe(
    true,
  )
})

// The region is cut off before the query is made, so "en-US" looks for "en" and finds the plain
// code and other regions alike.
test.each([
  ['en-US', ['en-US', 'en', 'en-gb']],
  ['en-EU', ['en-EU', 'en', 'en-GB']],
  ['zh-Hans', ['zh-Hans', 'zh-CN', 'zh-Hant-TW']],
  ['es', ['es', 'es-419', 'es-MX']],
])('the list of the language of a document in %s holds those in %j', (language, expected) => {
  // The two German ones are there to be left out; without them a query that matches everything
  // would pass.
  const languages = [...expected, 'de', 'de-AT']
  const isListed = isListedBy(makeLanguageQuery(language))
  expect(languages.filter((each) => isListed({ language: each }))).toEqual(expected)
})

/**
 * Compiles the query once and returns a predicate for documents given by a few fields.
 */
function isListedBy(query: string) {
  const { mangoQuery } = convertQueryToDatabaseQuery({ query })
  // A query that yields no selector throws here, so the test fails instead of comparing empty
  // lists.
  const { matches } = compileSelector('id', mangoQuery!.selector)!
  return (fields: object) => {
    // The given fields come last and can replace the default triage_status.
    const doc = { triage_status: 'new', ...fields } as Document
    // The index fields are computed from the same document, so that conditions on them see values
    // that agree with its plain fields.
    return matches({ ...doc, localOnly: { indexFields: computeIndexFields(doc) } })
  }
}
