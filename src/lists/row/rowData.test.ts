/*
 * Pins down how the texts of a row are derived from a document: the name of its source, the date
 * that fits the sort order, the time it takes, and the cleaned title and summary. The cases vary
 * one small article, so each shows which field makes the difference.
 */
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import type { RssFeed } from '#/foundations/stateTypes'
import { getDateToShow, getRowData, getSourceName, getTimeText } from '#/lists/row/rowData'

const article: Document = {
  id: 'a',
  category: 'article',
  saved_at: 5,
  url: 'https://www.site.example/x',
  site_name: 'Site',
}

// The host loses its www, and an address that can't be parsed gives an empty name although
// site_name is set.
test.each([
  ['an article', {}, undefined, 'site.example'],
  ['an address that is none', { url: 'nowhere' }, undefined, ''],
  ['a feed item', { category: 'rss' }, { name: 'The Feed' }, 'The Feed'],
  ['an e-mail', { category: 'email' }, undefined, 'Email'],
  ['a book', { category: 'epub' }, undefined, 'Book'],
] as const)('the source of %s', (_name, fields, feed, name) => {
  expect(getSourceName({ ...article, ...fields }, feed)).toBe(name)
})

// Month 4 is May, in local time: a date without a time has to be read as local midnight, not as
// UTC. Sorting by title falls back on saved_at, and a document never opened has no date to show.
test.each([
  ['published_date', new Date(2023, 4, 1).getTime()],
  ['last_status_update', 7],
  ['updated', 9],
  ['title', 5],
  ['lastOpenedAt', undefined],
] as const)('a list sorted by %s shows that date', (key, date) => {
  const document = {
    ...article,
    last_status_update: 7,
    updatedAt: 9,
    // As old records have it.
    published_date: '2023-05-01' as unknown as number,
  }
  expect(getDateToShow(document, { key })).toBe(date)
  expect(getDateToShow(document, undefined)).toBeUndefined()
})

// 2650 words in 10 minutes means 265 a minute. With 0.4 read, 1590 words or 6 minutes are left,
// while a finished document shows its full time again. A listening time is shown as a clock,
// whatever the depth.
test.each([
  [{ wordCount: 2650, readingDepth: 0 }, '10 mins'],
  [{ wordCount: 2650, readingDepth: 0.4 }, '6 mins left'],
  [{ wordCount: 2650, readingDepth: 1 }, '10 mins'],
  [{ readingDepth: 0.4, listeningTimeInSeconds: 125 }, '02:05'],
  [{ readingDepth: 0 }, ''],
])('%j takes "%s"', (document, text) => {
  expect(getTimeText(document)).toBe(text)
})

// A line break in the title becomes a space, while in the summary a blank line shrinks to a single
// break.
test('a row shows what the person corrected, on one line', () => {
  const feed = { url: '', name: 'F', image_url: 'icon' } satisfies RssFeed
  expect(
    getRowData(
      { ...article, title: 'Old', summary: 'One\n\nTwo', overrides: { title: 'New\r\ntitle' } },
      feed,
      undefined,
    ),
  ).toMatchObject({ title: 'New title', summary: 'One\nTwo', favicon: 'icon', isUnseen: true })
  expect(getRowData(article, undefined, undefined).title).toBe('No title')
})
