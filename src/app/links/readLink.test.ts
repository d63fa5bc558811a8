/*
 * Pins down what readLink makes of a link. The first table covers requests that are compared as a
 * whole, along with links that lead nowhere and give null. The second covers links to a place in
 * the app, where the tab, the screen and its parameters are looked up inside the nested route.
 */
import { expect, test } from 'vitest'
import { readLink } from '#/app/links/readLink'

const read = (documentId: string) => ({ kind: 'read', documentId })
/**
 * Links of the app's own leave the flag false; the rows with the feed: scheme set it.
 */
const subscribe = (url: string, isFeedLink = false) => ({ kind: 'subscribe', url, isFeedLink })

// Several links come with two and with three slashes. With two, a URL parser takes the first word
// for the host, yet both forms must give the same request. A place in front, as in
// /later/read/01abc, must not hide the document, whereas a read link without an id gives null.
test.each([
  ['tallvane:///read/01abc', read('01abc')],
  ['tallvane://read/01abc', read('01abc')],
  ['https://ombrel.example/later/read/01abc?from=mail', read('01abc')],
  ['https://read.corvalen.example/feed/unseen/read/01abc/', read('01abc')],
  ['tallvane:///read/', null],
  ['https://elsewhere.example/read/01abc', null],

  [
    'tallvane:///save?url=https%3A%2F%2Fa.example%2F%3Fq%3D1',
    { kind: 'save', url: 'https://a.example/?q=1' },
  ],
  ['tallvane:///save', null],
  ['tallvane:///subscribe?url=https%3A%2F%2Fa.example%2Ffeed', subscribe('https://a.example/feed')],
  ['tallvane://faq', { kind: 'openFaq' }],
  ['tallvane:///add_bundle?id=weekend-reads', { kind: 'addBundle', id: 'weekend-reads' }],
  ['tallvane://add_bundle', null],

  ['feed:https://a.example/rss', subscribe('https://a.example/rss', true)],
  ['feed://a.example/rss', subscribe('https://a.example/rss', true)],
  ['feed://http://a.example/rss', subscribe('http://a.example/rss', true)],

  ['tallvane:///discover', { kind: 'discover' }],
  ['tallvane:///nowhere', null],
  ['tallvane:///filter/splitByNothing', null],
  ['not a link', null],
])('%s', (link, request) => {
  expect(readLink(link)).toEqual(request)
})

// In the filter link "later" selects the screen, and 50%25%20%26%20more has to arrive as "50% &
// more".
test.each([
  ['tallvane:///views', 'Search', 'DocumentSearchContainer', undefined],
  ['https://ombrel.example/later/', 'Library', 'TabsList', { screen: 'later' }],
  ['tallvane:///feed/seen/', 'Feed', 'TabsList', { screen: 'seen' }],
  ['tallvane:///deleted/', 'Library', 'TrashView', undefined],
  [
    'tallvane://filter/later/view1?filterName=50%25%20%26%20more&filterQuery=tag:x',
    'Search',
    'SearchFilteredViewDocumentList',
    {
      filteredViewId: 'view1',
      queryName: '50% & more',
      screen: 'splitByDocumentLocationLater',
      previousViewName: 'Views',
    },
  ],
])('%s shows %s, %s', (link, tab, screen, params) => {
  // The tab is the outer screen, and the screen within it stands one level deeper. toMatchObject
  // checks just the properties named here, so others in the route do not fail the test.
  const place = { screen: tab, params: { screen, params, initial: false } }
  expect(readLink(link)).toMatchObject({
    kind: 'show',
    route: ['LoggedInRootContainer', { params: { params: place } }],
  })
})
