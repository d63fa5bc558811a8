import { getLetters, isSameText } from './findHeadline'
import { HEADINGS } from './partsOfSite'
import { decode } from './shortenInnerLinks'
import { tidyLine } from './tidyLine'
import { OFFER_NAMES, SITE_WORDS } from './wordsOfSite'

/** As in "Skip past newsletter promotion", which leads to "After newsletter promotion". */
const SKIP = /^skip (?:past )?(.+?)(?: and continue reading)?$/i
const END = /^(?:after|end of) (.+)$/i
const SWITCH = /^(hidecaption|togglecaption|togglemoreoptions)$/

/** Closes an answer and those to it. */
const FOLD = /^\[[-–—−+]\]$/

/** Words that do something only on the page itself. */
export function removeControls(document: Document): void {
  for (const link of document.querySelectorAll('a[href^="#"]')) {
    const name = SKIP.exec(tidyLine(link.textContent!))?.[1]
    const end = name && document.getElementById(decode(link.getAttribute('href')!.slice(1)))
    // A chapter may be called "After the war".
    const isEnd = end && !end.matches(HEADINGS)
    if (isEnd && isSameText(END.exec(tidyLine(end.textContent!))?.[1] ?? '', name)) {
      if (isOfSite(name) && end.parentElement === link.parentElement) {
        removeBetween(link, end)
      }
      link.remove()
      end.remove()
    }
  }
  for (const link of document.querySelectorAll('a[href^="javascript:"]')) {
    if (FOLD.test(link.textContent!.trim())) {
      link.remove()
    }
  }
  for (const control of document.querySelectorAll('.hide-caption, .toggle-caption, button')) {
    if (SWITCH.test(getLetters(control.textContent))) {
      control.remove()
    }
  }
  for (const code of document.querySelectorAll('button ~ code, button ~ * code')) {
    if (/^\s*<iframe\s/.test(code.textContent!)) {
      removeOffer(code)
    }
  }
}

const isOfSite = (name: string): boolean =>
  OFFER_NAMES.test(name) || SITE_WORDS.test(name) || / promotion$/i.test(name)

function removeBetween(start: Element, end: Element): void {
  while (start.nextSibling && start.nextSibling !== end) {
    start.nextSibling.remove()
  }
}

/** To show a recording elsewhere. A manual says more of it. */
function removeOffer(code: Element): void {
  const box = code.closest('li') ?? code.parentElement!
  const words = getLetters(box.textContent!.replace(code.textContent!, ''))
  if (/^(embed)+$/.test(words) && !box.querySelector(HEADINGS)) {
    box.remove()
  }
}
