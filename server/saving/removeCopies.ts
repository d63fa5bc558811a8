import { getLetters } from './findHeadline'
import { SENTENCE } from './measureText'

/** Such as "hidden-xs", "d-md-none", "elementor-hidden-mobile" and "fl-visible-desktop". */
const FOR_SOME_SCREENS = /hid(e|den)|none|visib/

/** Sites have the same box twice, for phones and for wide screens, and show only one of them. */
export function removeCopies(text: Element): void {
  const seen = new Set<string>()
  for (const box of text.querySelectorAll('div[class], section[class]')) {
    if (FOR_SOME_SCREENS.test(box.className) && text.contains(box)) {
      const words = getLetters(box.textContent)
      if (seen.has(words)) {
        box.remove()
      } else if (words.length > SENTENCE) {
        seen.add(words)
      }
    }
  }
}
