/** The neighbours "random-effects" of all words that a text writes with a hyphen. */
export function findCompounds(text: string): Set<string> {
  const compounds = new Set<string>()
  for (const [first, second] of text.matchAll(/\p{L}+(?=(?:[-\u2010](\p{L}+))?)/gu)) {
    if (second) {
      compounds.add(`${first}-${second}`.toLowerCase())
    }
  }
  return compounds
}

/** "extra-/ordinary", "EXTRA-/ORDINARY", and "disse-/-me", where the next line has the hyphen, too. */
const BROKEN_WORD = /^(\p{L}.\p{Ll}|\p{Lu}.\p{Lu}(?!\p{Ll})|..[-\u2010])/u

/** "Vor- und Nachteile", "short- or long-term"; "col-/or" is one word. */
const SECOND_OF_TWO = /^((and|oder|und)(\s|$)|or \S+-)/

/** Chinese and Japanese have no blanks. */
const WITHOUT_BLANK = /^[\p{sc=Han}\u3001-\u30ff\uff00-\uffef]{2}$/u

/** A line of a PDF as it goes on in the next: without its hyphen if that only parts a word. */
export function endPdfLine(line: string, next: string, compounds: Set<string>): string {
  if (WITHOUT_BLANK.test((line.at(-1) ?? '') + next.slice(0, 1))) {
    return line
  }
  const isHyphenated = /\S[-\u00ad\u2010]$/.test(line) && !/https?:\S*$/.test(line)
  if (!isHyphenated || SECOND_OF_TWO.test(next)) {
    return `${line}\n`
  }
  const start = line.slice(0, -1)
  const [first] = /\p{L}*$/u.exec(start)!
  const [second] = /^\p{L}*/u.exec(next)!
  const isBroken = BROKEN_WORD.test(line.slice(-2) + next)
  return isBroken && !compounds.has(`${first}-${second}`.toLowerCase()) ? start : line
}
