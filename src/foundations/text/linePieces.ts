/** A piece of a line as the PDF library gives it: its own letters are in the order in which they are read. */
export interface LinePiece {
  text: string
  isRightToLeft: boolean
  left: number
  width: number
  /** A higher piece has more. */
  bottom: number
  /** Of its letters. */
  height: number
}

export const RTL = '\\u0590-\\u065f\\u066d-\\u06ef\\u06fa-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc'
export const RTL_CHARACTER = new RegExp(`[${RTL}]`)

/** Narrower than any blank, in heights of the line. */
export const NO_GAP = 0.05
/** Where a line was drawn to the left, there may be no other sign of a blank. */
export const MIN_BLANK = 0.12

export const CLOSING_MARK = /[.,:;!?،؛؟]/

export const isBlankOrMark = ({ text }: LinePiece): boolean =>
  /^[\s\p{M}]*$/u.test(text.normalize('NFKC'))

export const joinTexts = (pieces: LinePiece[]): string => pieces.map(({ text }) => text).join('')
