import { afterAll, beforeAll, beforeEach, vi } from 'vitest'
import { database } from '#/database/database'
import { getDatabaseName } from '#/database/databaseFile'
import { handleStateUpdateSideEffects } from '#/database/upperRoomCalls'
import type { Document } from '#/foundations/documents/documentTypes'
import { openDatabase } from '#/platform/sqlite'

/** What the upper rooms were told of the writes of a test. */
export const recordUserEvent = vi.fn()

/** An empty library for each test of a file. */
export function startTestLibrary(): void {
  beforeAll(async () => {
    handleStateUpdateSideEffects.register(async (options) => {
      recordUserEvent(options)
      return { userEvent: { id: 'event', name: options.eventName } as never }
    })
    await database.initialize()
  })
  beforeEach(async () => {
    const file = await openDatabase(getDatabaseName())
    // Goes to the file directly, so no user event is recorded and no change event sent; data
    // derived from documents stays.
    await file.run('DELETE FROM "documents-0"')
    recordUserEvent.mockClear()
  })
  afterAll(() => database.clear())
}

/**
 * Given fields come last and replace the defaults.
 */
export const makeDocument = (id: string, fields: Partial<Document> = {}): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  triage_status: 'new',
  title: `Title of ${id}`,
  ...fields,
})
