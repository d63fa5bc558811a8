import type { Document } from '../library/documentTypes'
import { sanitiseContent } from './sanitiseContent'

const TAG_OF_MORE_THAN_WORDS = /<(?!\/?(?:a|b|code|em|i|span|strong)\b)/

/** Whether the passage has lines without being paragraphs: code that was cut out of its block. */
export const hasBareLines = ({ html, markdown }: Document): boolean =>
  Boolean(markdown?.includes('\n')) && !TAG_OF_MORE_THAN_WORDS.test(sanitiseContent(html ?? ''))
