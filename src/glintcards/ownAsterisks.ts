/** Stands for an asterisk that belongs to the text, and marks no style. */
export const OWN_ASTERISK = '\uE000'

const LINK_TARGET_IMAGE_OR_SIGN = /\]\([^)\s]*\)|!\[[^\]]*\]|\*+|\S/gu

/**
 * The Markdown of a highlight doesn't escape the signs of its text. The plain text tells which asterisks are
 * its own: those that it has behind the same letters.
 */
export function keepOwnAsterisks(markdown: string, plainText: string): string {
  const signs = [...plainText.replace(/\s/g, '')]
  let position = 0
  return markdown.replace(LINK_TARGET_IMAGE_OR_SIGN, (found) => {
    if (!found.startsWith('*')) {
      position += found === signs[position] ? 1 : 0
      return found
    }
    let own = 0
    while (own < found.length && signs[position] === '*') {
      own++
      position++
    }
    return found.slice(own) + OWN_ASTERISK.repeat(own)
  })
}
