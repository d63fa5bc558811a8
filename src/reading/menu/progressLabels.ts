/*
 * Turns the reader's position into short texts: time left in the chapter or the document, or a
 * percentage. Both lengths of a label are built from the same figure, so they can't disagree.
 */
import { getReadingTimeDisplay, toPercent } from '#/foundations/documents/documentAccessors'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { ReadingProgressViewVariant } from '#/foundations/screenEnums'
import { getDocumentReadingTimeDisplay, getWordsPerMinute } from '#/reading/menu/readingTime'

/** How far the reader is: in full for the open menu, and briefly below the text. */
export function getProgressLabels({
  variant,
  doc,
  scrollDepth,
  chapter,
  chapterDepth,
}: {
  variant: ReadingProgressViewVariant
  doc: Document
  /** In the document, 0 to 1. */
  scrollDepth: number
  chapter: WebviewDocumentChunk | undefined
  chapterDepth: number
}): { long: string; short: string } {
  const noun = doc.category === Category.EPUB ? 'book' : 'document'
  if (variant === ReadingProgressViewVariant.TimeInChunk) {
    // Half of a chapter of 2650 words leaves 1325. Without a chapter there are 0 words left, and
    // `||` puts "1 min" wherever the display comes back empty or undefined.
    const words = (chapter?.word_count ?? 0) * (1 - chapterDepth)
    const time = getReadingTimeDisplay(words, false, getWordsPerMinute(doc)) || '1 min'
    return { long: `${time} left in chapter`, short: `${time} left` }
  }
  if (variant === ReadingProgressViewVariant.TimeInDocument) {
    // A document with neither a word count nor a listening time gives undefined here, and so "1
    // min" as well.
    const time = getDocumentReadingTimeDisplay(doc, 1 - scrollDepth, false) || '1 min'
    return { long: `${time} left in ${noun}`, short: `${time} left` }
  }
  // Whatever variant isn't handled above ends up as a percentage.
  const percent = `${toPercent(scrollDepth)}%`
  return { long: `${percent} of ${noun}`, short: percent }
}

/** Where the way back leads: "45%", "start". */
export const getPlaceName = (readingDepth: number): string =>
  readingDepth > 0 ? `${toPercent(readingDepth)}%` : 'start'
