/*
 * Runs takeDocuments on a test library while a list is on screen, then looks up which ids the
 * resulting query still matches. The filter on screen and the selector decide together whether the
 * saved post is left out.
 */
import { expect, test } from 'vitest'
import { database } from '#/database/database'
import { takeDocuments } from '#/documents/bulk/takeList'
import { startTestLibrary } from '#/documents/testLibrary'
import { setListOnScreen } from '#/store/lists/focusedList'

const READ_AS_FEED = { 'localOnly.indexFields.showInSeenAfter': { $gte: 0 } }

test.each([
  ['the unseen posts of a feed', 'rssSource:"mine"', READ_AS_FEED, ['above', 'below']],
  ['all documents of a feed', 'rssSource:"mine"', {}, ['above', 'below', 'saved']],
  ['the unseen posts in a view', 'category:rss', READ_AS_FEED, ['above', 'below', 'saved']],
])('what is done with %s (%s)', async (_, filterQuery, selector, changed) => {
  const library = await startTestLibrary()
  await library.addDocuments(
    { id: 'above', category: 'rss', triage_status: 'feed' },
    { id: 'saved', category: 'rss', triage_status: 'later' },
    { id: 'below', category: 'rss', triage_status: 'feed' },
  )
  const mangoQuery = { selector: { id: { $in: ['above', 'saved', 'below'] }, ...selector } }
  const facts = { listId: '', routeName: '', isFeedView: false, isFilteredView: true }
  await setListOnScreen({ ...facts, filterQuery, mangoQuery })
  // Sorted, so that the expectations don't depend on the order in which the database answers.
  const find = async (...part: Parameters<typeof takeDocuments>) =>
    (await database.collections.documents.findIds((await takeDocuments(...part))!)).sort()
  expect(await find(mangoQuery)).toEqual(changed)
  // The cutoff is found even where the query leaves saved posts out, because takeList collects the
  // ids before that restriction. Only what precedes it is kept.
  expect(await find(mangoQuery, { direction: 'above', cutoffDocId: 'saved' })).toEqual(['above'])
})
