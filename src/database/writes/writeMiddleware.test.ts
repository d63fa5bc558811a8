/*
 * Checks the index fields in two ways: first by calling computeIndexFields directly on a table of
 * partial documents, then by writing to a test database and reading back what was stored. The
 * second part covers the path that a record takes through the middleware, on insert and on a later
 * patch.
 */
import { describe, expect, test } from 'vitest'
import { database } from '#/database/database'
import { makeDocument, startTestLibrary } from '#/database/testLibrary'
import { computeIndexFields } from '#/database/writes/indexFields'
import type { Document } from '#/foundations/documents/documentTypes'

startTestLibrary()

/**
 * Written out instead of imported, so a change to the limits in the schema makes the rows below
 * fail.
 */
const NEVER = 946_684_800_000
const ALWAYS = 4_102_444_800_000

describe('index fields', () => {
  // Each row holds the fields given to the document and the index fields expected from them. The
  // descending time is the upper limit minus the time: 4_102_444_800_000 - 1_700_000_000_000 =
  // 2_402_444_800_000. At the upper limit itself the difference is 0, which is raised to the lower
  // limit.
  test.each<[Partial<Document>, object]>([
    [{ title: 'apple', overrides: { title: 'Zebra' } }, { title: 'zebra' }],
    [{ title: 'Apple', overrides: { title: null as never } }, { title: 'apple' }],
    [{ author: 'A'.repeat(30) }, { author: 'a'.repeat(20) }],
    [{ author: null }, { author: '' }],
    [
      { saved_at: 1_700_000_000_000 },
      { saved_at: 1_700_000_000_000, saved_at_desc: 2_402_444_800_000 },
    ],
    [{ last_status_update: ALWAYS }, { last_status_update_desc: NEVER }],
    [{ published_date: -17_000_000_000_000 }, { published_date: 0 }],
    [{ published_date: null }, { published_date: 16_725_229_521_000 }],
    [{ category: 'video', listening_time_seconds: 125.6 }, { length_in_seconds: 126 }],
    [{ word_count: 530 }, { length_in_seconds: 120 }],
    [{ parsed_doc_id: '123' }, { parsed_doc_id: 123 }],
    [{ parsed_doc_id: null }, { parsed_doc_id: Number.MAX_SAFE_INTEGER }],
    [
      { readingPosition: { scrollDepth: 0.05 } },
      { startedReading: false, readingPosition_scrollDepth: 5 },
    ],
    [
      { readingPosition: { scrollDepth: 0.051 } },
      { startedReading: true, readingPosition_scrollDepth: 5 },
    ],
    [{}, { showInUnseenAfter: ALWAYS, showInSeenAfter: NEVER, firstOpenedAtExists: false }],
    [
      { firstOpenedAt: 1, lastSeenStatusUpdateAt: 5 },
      { showInUnseenAfter: 5, showInSeenAfter: ALWAYS, firstOpenedAtExists: true },
    ],
    [
      { children: ['h'], tags: { shortlist: { name: 'Shortlist', created: 1 } } },
      { childrenCount: 1, hasHighlights: true, hasShortlistTag: true },
    ],
    [{ triage_status: undefined }, { triage_status_exists: false, isNewOrLater: false }],
    [{ triage_status: 'feed' }, { triage_status_exists: true, triage_status_is_feed: true }],
  ])('%j', (fields, expected) => {
    // Only the listed fields are compared, which leaves the random digits out of it.
    expect(computeIndexFields(makeDocument('a', fields))).toMatchObject(expected)
  })
})

test('every write of a document is cleaned and gets its local part anew', async () => {
  const { documents } = database.collections
  const tags = {
    work: { name: 'Work', created: 1_700_000_000_000 },
    'to read': { name: 'to read', created: 1_700_000_000_000 },
  }
  // One key that must be dropped, and a local part with wrong values that must be computed over.
  const withTransientData = {
    ...makeDocument('a', { tags, is_virtual: true }),
    contentParsingStatus: 'done',
    localOnly: { allTagsJoined: 'wrong', indexFields: {} },
  }
  await documents.insert(withTransientData as never, { eventName: 'test' })

  // Read from the storage itself, where flags are still numbers: is_virtual was written as true
  // and is found as 1.
  const [stored] = await database
    .getInstance()
    .collections.documents!.storageInstance.findDocumentsById(['a'], false)
  expect(stored).toMatchObject({
    is_virtual: 1,
    localOnly: {
      allTagsJoined: '|||work|||to read|||',
      indexFields: { title: 'title of a', triage_status_exists: 1 },
    },
  })
  expect(stored).not.toHaveProperty('contentParsingStatus')

  // An update has to refresh the local part too. With no tags left, the two outer separators stand
  // side by side, which makes six bars.
  await documents.findOneAndIncrementalPatch('a', { title: 'B', tags: {} }, { eventName: 'test' })
  expect(await documents.findOne('a')).toMatchObject({
    localOnly: { allTagsJoined: '||||||', indexFields: { title: 'b' } },
  })
})
