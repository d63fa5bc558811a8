/*
 * Builds one or two avatar initials from a name, with 'A' when none is given.
 */
import { getWords } from '#/foundations/text/text'

export function getAvatarInitials(firstName: string | undefined): string {
  const name = firstName || 'A'
  const [, secondWord = ''] = getWords(name, 'unknown')
  // Array.from splits by code point, so a surrogate pair is not cut in half.
  return [name, secondWord]
    .map((text) => Array.from(text)[0]?.toLocaleUpperCase() ?? '')
    .join('')
    .toUpperCase()
}
