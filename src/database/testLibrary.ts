import { afterAll, beforeAll, beforeEach, vi } from 'vitest'
import { database } from '#/database/database'
import { handleStateUpdateSideEffects } from '#/database/upperRoomCalls'
import type { Document } from '#/foundations/documentTypes'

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
    const { documents } = database.collections
    await documents.deleteAll({ eventName: 'emptied' })
    await documents.clearDeleted()
    recordUserEvent.mockClear()
  })
  afterAll(() => database.clear())
}

export const makeDocument = (id: string, fields: Partial<Document> = {}): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  triage_status: 'new',
  title: `Title of ${id}`,
  ...fields,
})
