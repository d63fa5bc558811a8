import { LINK_END, PICTURE } from './markdownLinks'

/** Blanks and what Markdown adds to a text: they tell no place. */
const MARKS_OF_TEXT = new RegExp(`${LINK_END}|[\\s*\`>•[\\]]`, 'g')
/** With those of pictures. Where there is none, "!" ends a sentence before a link. */
const MARKS = new RegExp(`${PICTURE}|${MARKS_OF_TEXT.source}`, 'g')

export const removeMarks = (text: string): string => text.replace(MARKS, '')

/** What a text has in common with the HTML that it was made of, be it Markdown or not, and where each sign stands. */
export function findSigns(text: string, html: string): { signs: string; places: number[] } {
  const known = html.includes('<img') ? MARKS : MARKS_OF_TEXT
  const marks = html.includes('<ol')
    ? new RegExp(`^\\d+\\. |^\\s*\\w+\\.\\xA0|${known.source}`, 'gm')
    : known
  const blanked = text.replace(marks, (mark) => ' '.repeat(mark.length))
  const places: number[] = []
  for (let at = 0; at < blanked.length; at++) {
    if (blanked[at] !== ' ') {
      places.push(at)
    }
  }
  return { signs: blanked.replaceAll(' ', ''), places }
}
