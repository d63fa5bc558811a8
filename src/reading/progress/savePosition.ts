/*
 * Stores one place as both the scroll and the reading position. A failure is logged and not passed
 * on, so a caller such as viewAsText goes on to its next step.
 */
import { updateReadingPosition, updateScrollPosition } from '#/documents/reading/readingProgress'
import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { READ_ON_EVENT_NAME } from '#/syncing/steeringEvents'

const logger = makeLogger('savePosition')

const OPTIONS = { userInteraction: 'scroll', isUndoable: false }

/** For pages and videos, where nobody skims: the place always, the progress when it is further. */
export async function savePosition(docId: string, place: ReadingPosition): Promise<void> {
  const position = { ...place, serializedPosition: null }
  // Both updates start together, so one that fails doesn't keep the other from running.
  await Promise.all([
    updateScrollPosition(docId, position, {
      ...OPTIONS,
      eventName: 'document-scroll-position-updated',
    }),
    updateReadingPosition(docId, position, {
      ...OPTIONS,
      eventName: READ_ON_EVENT_NAME,
    }),
  ]).catch((error) => logger.error('The place was not saved', { error }))
}
