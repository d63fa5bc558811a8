import { LINK_END, PICTURE } from '../../src/foundations/text/markdownLinks'

/** Stands for a backslash until the blocks of a passage have been found by their words. */
const BACKSLASH = '\uE000'

const PICTURE_HERE = new RegExp(PICTURE, 'y')
/** The end of a link, marks in a row, and else sign by sign. */
const PIECE = new RegExp(`${LINK_END}|\`+|\\*+|\\S`, 'gu')
const LINK_IN_CODE = new RegExp(`\`\\[([^[\\]\`]*)(${LINK_END})\``, 'g')

/** What begins an item, a heading, a quotation, a line drawn across, a tag, an entity, a link or a picture. */
const OPENING =
  /(?<=^[\s>•]*\d{1,9})[.)](?= \S)|(?<=^[\s>•]*)(?:[-+*•](?=\s|$)|#(?=#{0,5}(?:\s|$))|(?<!>)>|<(?=[a-z/!?])|[-=](?=[-=]*$))|\\(?=[!-/:-@[-`{-~])|<(?=[a-z/!?][^<]*>)|&(?=#?\w+;)|\[(?=[^[\]]*\][(:])|!(?=\[[^\]]*\]+\()/gim

/**
 * What marks the words up to the next one, though not within an address. That is looked for last, as it may be a whole
 * picture.
 */
const PAIRED =
  /(?=[_*`~])(?<!:\/\/\S{0,999})(?:(?<![\p{L}\p{N}]_{0,9})_(?=_{0,9}[^\s_])|\*(?=\S)|(?<=\S)\*|`|~(?=~)|(?<=~)~)/gu

/**
 * A highlight's Markdown has the signs of its text as they are, for people to read. Those that a program would take
 * for marks are escaped here; the plain text tells them from the marks.
 */
export function escapeSigns(text: string, plain: string): string {
  const markdown = plain.includes('](') ? text : text.replace(LINK_IN_CODE, '[`$1`$2')
  const paired = [...markdown.matchAll(PAIRED)].filter(
    ([sign]) => markdown.indexOf(sign) < markdown.lastIndexOf(sign),
  )
  const misread = new Set([...markdown.matchAll(OPENING), ...paired].map(({ index }) => index))
  const signs = plain.replace(/[\s•]/g, '')
  let position = 0
  let pictureEnd = 0
  let isCode = false
  let isEscaped = false
  return markdown.replace(PIECE, (piece, at: number) => {
    const isMisread = misread.has(at) && !isCode && !isEscaped
    if (at < pictureEnd) {
      return piece
    }
    if (piece === '•') {
      return isMisread ? BACKSLASH + piece : piece
    }
    // Of asterisks in a row the text may have only some.
    let own = piece
    while (!signs.startsWith(own, position)) {
      own = piece.startsWith('*') ? own.slice(1) : ''
    }
    position += own.length
    if (piece === '!' && !own) {
      PICTURE_HERE.lastIndex = at
      PICTURE_HERE.test(markdown)
      pictureEnd = PICTURE_HERE.lastIndex
    }
    isEscaped = piece === '\\' && !own
    isCode = piece.startsWith('`') && !own ? !isCode : isCode
    // Within code, programs show marks as they are.
    if (isCode && !own && /[*[\]]/.test(piece)) {
      return ''
    }
    return isMisread ? piece.slice(own.length) + own.replace(/./g, `${BACKSLASH}$&`) : piece
  })
}

/** Markdown knows no "•". */
export const writeEscapes = (markdown: string): string =>
  markdown.replaceAll(`${BACKSLASH}•`, '-').replaceAll(BACKSLASH, '\\')
