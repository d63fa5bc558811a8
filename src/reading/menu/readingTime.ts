import {
  getListeningTimeInSeconds,
  getReadingTimeDisplay,
} from '#/foundations/documents/documentAccessors'
import { isDocumentWithWordCount } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { getTimeFromSeconds } from '#/foundations/text/dates'

/** Measured by the server for some books. */
export const getWordsPerMinute = (doc: Document): number | undefined =>
  doc.source_specific_data?.epub?.['wpm'] as number | undefined

/** "10 mins (2,650 words)", for a video "12:34"; of the whole document or a part of it, 0 to 1. */
export function getDocumentReadingTimeDisplay(
  doc: Document,
  part = 1,
  withWordCount = true,
): string | undefined {
  if (isDocumentWithWordCount(doc) && doc.word_count) {
    return getReadingTimeDisplay(doc.word_count * part, withWordCount, getWordsPerMinute(doc))
  }
  const seconds = getListeningTimeInSeconds(doc)
  return seconds ? getTimeFromSeconds(seconds * part) : undefined
}
