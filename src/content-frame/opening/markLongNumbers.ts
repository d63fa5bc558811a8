import { getItemNumbers } from '#/content-frame/dom'

/** By digit; tens and hundreds are as long as ones. */
const ROMAN_LENGTHS = [0, 1, 2, 3, 2, 1, 2, 3, 4, 2]
/** The narrow letters of I, II, III and IV, and alike of VI to IX. */
const ROMAN_STROKES = [0, 1, 2, 3, 1]

/** The styles leave room for two digits beside a list. */
export function markLongNumbers(list: HTMLOListElement): void {
  const { listStyleType } = getComputedStyle(list)
  const lengths = [...getItemNumbers(list).values()].map((it) => countDigits(it, listStyleType))
  const longest = Math.max(0, ...lengths)
  if (longest > 2) {
    list.setAttribute('data-qv-digits', String(Math.min(longest, 6)))
  }
}

/** How many digits are as wide as the number is in its own letters. */
function countDigits(number: number, style: string): number {
  const digits = [...String(number)]
  if (style.endsWith('roman')) {
    const length = digits.reduce((sum, digit) => sum + (ROMAN_LENGTHS[Number(digit)] ?? 0), 0)
    const width = length - (ROMAN_STROKES[number % 5] ?? 0) / 2
    return Math.ceil(style.startsWith('upper') ? width * 1.25 : width)
  }
  if (/alpha|latin/.test(style)) {
    return number > 26 ? 3 : 1
  }
  return digits.length
}
