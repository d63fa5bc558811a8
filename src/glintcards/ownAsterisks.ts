/** Stands for an asterisk that belongs to the text, and marks no style. */
export const OWN_ASTERISK = '\uE000'

const LINK_TARGET_IMAGE_OR_SIGN = /\]\([^)\s]*\)|!\[[^\]]*\]|\*+|`+|\S/gu

/**
 * The Markdown of a highlight doesn't escape the signs of its text. The plain text tells which asterisks are
 * its own: those that it has behind the same letters. So it does with backticks; those that mark code go, as a
 * picture has no style for it.
 */
export function keepOwnAsterisks(markdown: string, plainText: string): string {
  const signs = [...plainText.replace(/\s/g, '')]
  let position = 0
  return markdown.replace(LINK_TARGET_IMAGE_OR_SIGN, (found) => {
    const [sign] = found
    if (sign !== '*' && sign !== '`') {
      position += found === signs[position] ? 1 : 0
      return found
    }
    let own = 0
    while (own < found.length && signs[position] === sign) {
      own++
      position++
    }
    return sign === '`' ? found.slice(0, own) : found.slice(own) + OWN_ASTERISK.repeat(own)
  })
}
