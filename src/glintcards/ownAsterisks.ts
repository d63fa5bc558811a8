/** Stands for an asterisk that belongs to the text, and marks no style. */
export const OWN_ASTERISK = '\uE000'

/** Behind a letter, "![" ends a sentence and begins a link, unless there is nothing in it. */
const IMAGE_TARGET_OR_SIGN =
  /(?:(?<![^\s[])!\[[^\]]*|!\[)?\]\([^)\s]*(?: "[^"]*")?\)|\*+|`+|> ?|\S/gu

/**
 * The Markdown of a highlight doesn't escape the signs of its text. The plain text tells which asterisks are
 * its own: those that it has behind the same letters. So it does with backticks and ">"; those that mark code and
 * quotations go, as a picture has no style for them. Both texts have been through `writePassage`.
 */
export function keepOwnAsterisks(markdown: string, plainText: string): string {
  const text = plainText.replace(/\s/g, '')
  let position = 0
  return markdown.replace(IMAGE_TARGET_OR_SIGN, (found) => {
    const [sign] = found
    if (sign !== '*' && sign !== '`') {
      const letters = found.trimEnd()
      if (!text.startsWith(letters, position)) {
        return sign === '>' ? '' : found
      }
      position += letters.length
      return found.replaceAll('*', OWN_ASTERISK)
    }
    let own = 0
    while (own < found.length && text[position] === sign) {
      own++
      position++
    }
    return sign === '`' ? found.slice(0, own) : found.slice(own) + OWN_ASTERISK.repeat(own)
  })
}
