import { findRows } from './findRows'

const STAR = ':is(i, span)[class*="star"]:empty:not(a *, button *, label *)'
const NAME = /(^|[\s-])stars?(-|\s|$)/
const HALF = /star-half|half-star/
/** Only its outline is drawn. */
const EMPTY = /star-(blank|border|empty|o|off|outline)(\s|$)|(^|\s)(bi-star|fa-regular|far)(\s|$)/
/** Else each star looks alike, but for its colour. */
const LIT =
  /(^|[\s-])(active|checked|fill(ed)?|full|gold|lit|on|orange|selected|warning|yellow)(\s|$)/
/** A star with which readers rate has more, such as its number. */
const OWN = new Set(['aria-hidden', 'class', 'style'])
const BOX = 'dd, div, figure, p, section, td, th'
/** It shows as many of its stars as it is wide. */
const CUT = '[style*="width"]'

/** How many a book or a film has got, as the fonts of sites draw them. */
export function keepStars(document: ParentNode): void {
  const stars = [...document.querySelectorAll(STAR)].filter((it) => NAME.test(it.className))
  for (const row of findRows(document, stars, 0)) {
    const [first, ...others] = row
    const signs = row.map((it) => readSign(it, first!))
    const isRating =
      others.length > 0 &&
      signs[0] !== '☆' &&
      signs.every(Boolean) &&
      row.every(
        (it) =>
          it.closest(BOX) === first!.closest(BOX) &&
          !it.closest(CUT) &&
          [...it.attributes].every(({ name }) => OWN.has(name)),
      )
    if (isRating) {
      first!.before(signs.join(''))
      for (const star of row) {
        star.remove()
      }
    }
  }
}

/** Nothing where it can't be told whether the star counts. */
function readSign(star: Element, first: Element): string | undefined {
  const [name, firstName] = [star.className, first.className]
  const isUnlit =
    (LIT.test(firstName) && !LIT.test(name)) ||
    star.getAttribute('style') !== first.getAttribute('style')
  return HALF.test(name)
    ? '½'
    : EMPTY.test(name) || isUnlit
      ? '☆'
      : name === firstName
        ? '★'
        : undefined
}
