/*
 * Plays an app start after a run that left its positions only in the note, and checks which place
 * wins in the record and that the document then opens there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { findInitialPosition } from '#/reading/progress/initialPosition'
import {
  getUnsavedPositions,
  noteTextPosition,
  saveUnsavedPositions,
} from '#/reading/progress/saveTextPosition'

const at = (scrollDepth: number) => ({ scrollDepth, serializedPosition: null })

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

test.each([
  ['holds', 'before', -1, { readingPosition: at(0.08), currentScrollPosition: at(0.08) }],
  ['gives way', 'since', 1, { readingPosition: at(1), currentScrollPosition: at(1) }],
])('what the last run had no time to save %s where another device has read %s', async (...row) => {
  // With -1 the record was opened a second before the note was made, so the noted 0.08 replaces
  // 0.05; with 1 it was opened later, so its own place stays.
  const [, , openedAfter, expected] = row
  const read = at(openedAfter > 0 ? 1 : 0.05)
  noteTextPosition('doc', 'readingPosition', at(0.08))
  noteTextPosition('doc', 'currentScrollPosition', at(0.08))
  await library.addDocuments({
    id: 'doc',
    lastOpenedAt: Date.now() + openedAfter * 1000,
    readingPosition: read,
    currentScrollPosition: read,
  })
  saveUnsavedPositions()
  // The saving isn't awaited by its caller, so the test waits for the note to empty, which happens
  // in both cases.
  await vi.waitFor(() => expect(getUnsavedPositions('doc')).toEqual({}))
  expect(await library.getDocument('doc')).toMatchObject(expected)
  expect(await findInitialPosition('doc')).toMatchObject({
    initialScrollPosition: expected.currentScrollPosition,
  })
})
