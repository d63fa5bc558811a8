/** Programs that set formulas, too, draw an accent and then its letter below it: "M¨obius", "C´adiz". */
const COMBINING: Record<string, string> = {
  '`': '\u0300',
  '´': '\u0301',
  ˆ: '\u0302',
  '˜': '\u0303',
  '¯': '\u0304',
  '˘': '\u0306',
  '˙': '\u0307',
  '¨': '\u0308',
  '˚': '\u030a',
  '˝': '\u030b',
  ˇ: '\u030c',
  '¸': '\u0327',
  '˛': '\u0328',
}
const ACCENT = new RegExp(`[${Object.keys(COMBINING).join('')}]$`)
const DOTLESS: Record<string, string> = { ı: 'i', ȷ: 'j' }

interface Piece {
  text: string
  left: number
  width: number
  bottom: number
  /** Of its letters. */
  height: number
}

/** In heights of the letters. What stands beside a letter, as in "`echo`", is no accent of it. */
const LEAST_OVERLAP = 0.15

/** The PDF library begins a new piece where a program goes back to draw the letter below its accent. */
export function joinAccents<Drawn extends Piece>(line: Drawn[]): Drawn[] {
  const joined = [...line]
  for (const [index, piece] of line.entries()) {
    const before = joined[index - 1]
    const [accent] = ACCENT.exec(before?.text ?? '') ?? []
    const [letter] = /^\p{L}/u.exec(piece.text) ?? []
    if (!before || !accent || !letter) {
      continue
    }
    const overlap = (before.left + before.width - piece.left) / piece.height
    const text = ((DOTLESS[letter] ?? letter) + COMBINING[accent]).normalize()
    if (text.length === 1 && overlap > LEAST_OVERLAP && overlap < 1) {
      // Over a capital the accent is raised, as if it stood in a line of its own.
      const { bottom } = before.text === accent ? piece : before
      joined[index - 1] = { ...before, text: before.text.slice(0, -1), bottom }
      joined[index] = { ...piece, text: text + piece.text.slice(letter.length) }
    }
  }
  return joined
}

/** As such a program draws it. */
export const partAccents = (text: string): string =>
  text.normalize('NFD').replace(/(\p{L})(\p{M})/gu, (whole, letter: string, mark: string) => {
    const accent = Object.keys(COMBINING).find((it) => COMBINING[it] === mark)
    const dotless = Object.keys(DOTLESS).find((it) => DOTLESS[it] === letter)
    return accent ? accent + (dotless ?? letter) : whole.normalize()
  })
