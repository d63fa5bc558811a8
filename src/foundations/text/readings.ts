/*
 * Reads the HTML and the plain text side by side: the parser gathers a base and its reading, and
 * endReading then finds that reading in the rest of the text and moves all up to it into what is
 * done. As the rest only shrinks, both must have their readings in the same order.
 */
import { Parser } from 'htmlparser2'

const BRACKET = /[[(（〔〈《【]$/

/**
 * Small readings above characters run into a plain text, unless the page has brackets for them. The text may
 * also be the HTML's Markdown.
 */
export function bracketReadings(text: string, html: string): string {
  if (!html.includes('<rt')) {
    return text
  }
  let done = ''
  let rest = text
  let base = ''
  let reading = ''
  let isReading = false
  const endReading = () => {
    const [character, inBrackets] = [base.trim().slice(-1), reading.trim()]
    const findBase = (end: number) => rest.slice(0, end).replace(/\s+$/, '')
    if (character && inBrackets && !BRACKET.test(character)) {
      let start = rest.indexOf(inBrackets)
      // In かどの角かど the first かど doesn't follow 角, so the search goes on to the one at 4.
      while (start >= 0 && !findBase(start).replace(/\*+$/, '').endsWith(character)) {
        start = rest.indexOf(inBrackets, start + 1)
      }
      if (start > 0) {
        done += `${findBase(start)}(${inBrackets})`
        rest = rest.slice(start + inBrackets.length)
      }
    }
    base = ''
    reading = ''
  }
  const parser = new Parser({
    onopentag(tagName) {
      isReading ||= tagName === 'rt'
    },
    onclosetag(tagName) {
      isReading &&= tagName !== 'rt'
    },
    ontext(part) {
      if (isReading) {
        reading += part
      } else {
        // Blanks don't end a reading, so neighbouring ones join, as とう and きょう do.
        if (reading && part.trim()) {
          endReading()
        }
        base += part
      }
    },
  })
  parser.end(html)
  // No text may follow the last reading to end it.
  endReading()
  return done + rest
}
