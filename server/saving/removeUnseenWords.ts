import { getLetters } from './findHeadline'

/** By the names that sites and their programs give them. */
const UNSEEN =
  /(^|[\s_-])(sr-?only|screen-?reader(-(only|text))?|(visually|element)-?(hidden|invisible)|hidden-visually|show-for-sr|off-?screen|assistive-text)(\s|$)/i
const ICON = ':is(i, span):empty, img, svg'
const BLOCK = 'blockquote, dd, div, dt, figcaption, h1, h2, h3, h4, h5, h6, li, p, td, th'

/** Only the site's sheet knows whether the thing is sold out, the offer reserved, or the reader for an answer or against it. */
const SHOWN_LATER = `.score.likes, .score.dislikes, :is(h1, h2, h3) span.is-hidden,
  .price:not(.price--sold-out) .price__badge-sold-out, .price:not(.price--on-sale) .price__badge-sale`

/** As above a poem. Others name something that can be ticked. */
const SAID_TO_AUTHOR = 'label[contenteditable="false"]:not(:has(input))'

/** Letters have some parts once more, for phones. Others fold an answer away like that. */
const OF_OTHER_SCREENS =
  '[style*="mso-hide" i]:is([style*="display:none" i], [style*="display: none" i])'

/** Both show the same, in files of their own. */
function isTwin(part: Element, other: Element | null): boolean {
  const [alt, otherAlt] = [part, other].map((it) =>
    (it?.matches('img') ? it : it?.querySelector('img'))?.getAttribute('alt'),
  )
  return Boolean(alt) && alt === otherAlt
}

/** As in "the report (opens in a new tab)": only screen readers say it, and nobody else has it in the sentence. */
export function removeUnseenWords(root: ParentNode): void {
  for (const part of root.querySelectorAll(`${SHOWN_LATER}, ${SAID_TO_AUTHOR}`)) {
    part.remove()
  }
  for (const part of root.querySelectorAll(OF_OTHER_SCREENS)) {
    const words = getLetters(part.textContent)
    const all = getLetters(Array.from(root.children, (it) => it.textContent).join(''))
    const beside = [part.previousElementSibling, part.nextElementSibling]
    if (words ? all.split(words).length > 2 : beside.some((it) => isTwin(part, it))) {
      part.remove()
    }
  }
  for (const part of root.querySelectorAll('span[class], small[class]')) {
    if (UNSEEN.test(part.getAttribute('class')!) && getLetters(part.textContent)) {
      const link = part.closest('a, button')
      const holder = link ?? part.closest(BLOCK)
      // Beside a drawing it may be all that a text has of it, as "Not included".
      const standsFor =
        isSeenAfter(part) ||
        [part.previousElementSibling, part.nextElementSibling].some(
          (it) => it?.matches('[aria-hidden="true"]') || (!link && it?.matches(ICON)),
        )
      if (!standsFor && getLetters(holder?.textContent ?? '') !== getLetters(part.textContent)) {
        part.remove()
      }
    }
  }
}

/** As the unit behind a number, which may have a box with the words for screen readers. */
function isSeenAfter(part: Element): boolean {
  const { nextElementSibling: next } = part.parentElement!
  return (
    !part.nextSibling &&
    next?.matches('[aria-hidden="true"]') === true &&
    getLetters(next.textContent) === getLetters(part.textContent)
  )
}
