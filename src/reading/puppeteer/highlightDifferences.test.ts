/*
 * Checks how a stored highlight and the page's record of it turn into removals, enlargements and
 * additions. `compare` lays partial changes over a matching pair and puts the result into words,
 * so a row names just what differs. Equality is judged by the web puppeteer's own function, so the
 * rows on white space and page marks depend on it too.
 */
import { expect, test } from 'vitest'
import type { KnownHighlight } from '#/content-frame/messages'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { findHighlightDifferences } from '#/reading/puppeteer/highlightDifferences'
import { areHighlightsEqual } from '#/reading/puppeteer/WebContentFramePuppeteer'

const STORED = {
  id: 'a',
  content: 'some words',
  html: '<b>some</b> words',
  location: '0/1:0,0/1:9',
}
const KNOWN: KnownHighlight = {
  ...STORED,
  status: 'rendered',
  renderedData: { content: STORED.content, html: STORED.html },
}

/**
 * Null means that this side lacks the highlight, an empty object that it is unchanged. Without a
 * `counts` argument each call gets a new map, so rows can't use up each other's tries.
 */
const compare = (
  stored: Partial<Highlight> | null,
  known: Partial<KnownHighlight> | null,
  counts = new Map<string, number>(),
) => {
  const { idsToRemove, toEnlarge, toAdd } = findHighlightDifferences(
    stored ? [{ ...STORED, ...stored } as Highlight] : [],
    known ? { a: { ...KNOWN, ...known } } : {},
    areHighlightsEqual,
    counts,
  )
  return [
    ...(idsToRemove.length > 0 ? ['remove'] : []),
    ...(toEnlarge.length > 0 ? ['enlarge'] : []),
    ...(toAdd.length > 0 ? ['add'] : []),
  ].join(' and ')
}

test.each([
  ['is new', {}, null, 'add'],
  ['was deleted', null, {}, 'remove'],
  ['is drawn as it is stored', {}, {}, ''],
  ['was stored with white space around it', { content: ' some words ' }, {}, ''],
  ['has the marks of the page in its HTML', { html: '<p><b id="x">some</b> words</p>' }, {}, ''],
  ['reaches further', { content: 'some words more', location: '0/1:0,0/1:14' }, {}, 'enlarge'],
  ['reaches less far', { content: 'some', location: '0/1:0,0/1:4' }, {}, 'remove and add'],
  [
    'reaches further, but is not drawn yet',
    { content: 'some words more', location: '0/1:0,0/1:14' },
    { status: 'unrendered-in-unloaded-chunk', renderedData: null } as const,
    'remove and add',
  ],
])('a highlight that %s', (_name, stored, known, outcome) => {
  expect(compare(stored, known)).toBe(outcome)
})

test('one that never comes out of the page as it was stored is left alone after two tries', () => {
  const counts = new Map<string, number>()
  const other = { html: '<i>some</i> words' }
  // The location is the same throughout, so re-adds are counted: at 0 and 1 the highlight is
  // replaced, at 2 it is skipped.
  const outcomes = [1, 2, 3, 4].map(() => compare(other, {}, counts))
  expect(outcomes).toEqual(['remove and add', 'remove and add', '', ''])
})
