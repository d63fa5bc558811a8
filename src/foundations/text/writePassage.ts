import { leaveOutStruck } from './leaveOutStruck'
import { writeMathInLine } from './mathInLine'
import { bracketReadings } from './readings'

/** What a highlight says where only its text, or its Markdown, is shown. */
export function writePassage(text: string, html: string): string {
  const standing = leaveOutStruck(text, html)
  // Who marks nothing but struck words wants these.
  return bracketReadings(writeMathInLine(standing.trim() ? standing : text, html), html)
}
