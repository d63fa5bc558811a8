import { groupBy, uniqBy } from 'lodash-es'
import { findRows } from './findRows'

const STAR = ':is(i, span)[class*="star"]:empty:not(a *, button *, label *)'
const NAME = /(^|[\s-])stars?(-|\s|$)/
const HALF = /star-half|half-star/
/** Only its outline is drawn. */
const EMPTY = /star-(blank|border|empty|o|off|outline)(\s|$)|(^|\s)(bi-star|fa-regular|far)(\s|$)/
/** Else each star looks alike, but for its colour. */
const LIT =
  /(^|[\s-])(active|checked|fill(ed)?|full|gold|lit|on|orange|selected|warning|yellow)(\s|$)/
/** Where each star has a drawing of its own, and not only a colour. */
const FULL = /(^|\s)(bi-star-fill|fa-solid|fas)(\s|$)/
/** A star with which readers rate has more, such as its number. */
const OWN = new Set(['aria-hidden', 'class', 'style'])
const BOX = 'dd, div, figure, p, section, td, th'
/** It shows as many of its stars as it is wide. */
const CUT = '[style*="width"]'

const RATING = /^★+(½|☆)☆*$/

/** How many a book or a film has got, as the fonts of sites draw them. */
export function keepStars(document: ParentNode): void {
  const stars = [...document.querySelectorAll(STAR)].filter(
    (it) => NAME.test(it.className) && !isOutline(it),
  )
  // Those of two cells of a table have nothing between them, either.
  const rows = findRows(document, stars, 0).flatMap((row) =>
    Object.values(
      groupBy(row, (it) => row.findIndex((one) => one.closest(BOX) === it.closest(BOX))),
    ),
  )
  const ratings = rows.filter(isSet).map((row) => ({
    row,
    lit: row[0]!.className,
    signs: row.map((it) => readSign(it, row[0]!) ?? '-').join(''),
  }))
  const counts = new Set(
    ratings.filter(({ signs }) => RATING.test(signs)).map(({ lit, signs }) => signs.length + lit),
  )
  for (const { row, lit, signs } of ratings) {
    // All alike, they may get their colours from the site's sheet alone, unless their names or others there tell.
    const isFull = FULL.test(lit) && uniqBy(row, 'parentElement.className').length === 1
    const isToldApart = LIT.test(lit) || isFull || counts.has(signs.length + lit)
    if (RATING.test(signs) || (/^★+$/.test(signs) && isToldApart)) {
      row[0]!.before(signs)
      for (const star of row) {
        star.remove()
      }
    }
  }
}

const isSet = (row: Element[]): boolean =>
  row.every((it) => !it.closest(CUT) && [...it.attributes].every(({ name }) => OWN.has(name)))

/** Some shops draw a star over each outline. */
const isOutline = (star: Element): boolean =>
  EMPTY.test(star.className) &&
  [...star.parentElement!.children].some((it) => it !== star && !EMPTY.test(it.className)) &&
  star.parentElement!.matches('.fa-stack')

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
