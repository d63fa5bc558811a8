import { sumBy, uniq } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { getLetters, isSameText } from './findHeadline'
import { isIcon } from './isIcon'
import { SENTENCE } from './measureText'
import { getLength, HEADINGS, leadsAround } from './partsOfSite'
import { renameElement } from './renameElement'

const TURN = /(?<![a-z])(next|prev(ious)?)(?![a-z])/i
/** "Next steps" is a chapter. */
const TURN_WORDS = /^\P{L}*(next|prev(ious)?)(\s(comic|episode|page|strip))?\P{L}*$/iu

const nameTurn = (link: Element): string =>
  `${link.getAttribute('rel')} ${link.className} ${TURN_WORDS.exec(link.textContent!)?.[1]}`

const isButton = (picture: Element): boolean =>
  isIcon(picture) ||
  TURN.test(`${picture.getAttribute('alt')} ${picture.getAttribute('src')?.replace(/.*\//, '')}`)

/** By its number; what has one far from it is some other page of the site. */
function isBeside(...addresses: [string, string]): boolean {
  const [name, other] = addresses.map((it) => it.replace(/\d+|\/$/g, ''))
  const [number, next] = addresses.map((it) => Number(it.match(/\d+/g)?.at(-1)))
  return name === other && Math.abs(number! - next!) === 1
}

/**
 * A comic leads to the next one, and stands in one box with links to others. Elsewhere such pictures and boxes are the
 * site's.
 */
export function keepComics(document: Document, title: string, { href, hostname }: URL): void {
  const parts = [...document.body.querySelectorAll('a[href], img, p')]
  const turns = parts.filter((it) => it.localName === 'a' && TURN.test(nameTurn(it)))
  const start = parts.findIndex((it) => it.localName === 'p' && getLength(it) > SENTENCE)
  const pictures = (start < 0 ? parts : parts.slice(0, start)).filter(
    (it) => it.localName === 'img' && !isButton(it),
  )
  const isOfSeries = (picture: Element) => {
    const link = picture.closest('a[href]')
    const target = link?.getAttribute('href') ?? ''
    const next = parseUrl(target, href)
    if (!link || !next || getLength(link) > 0 || !leadsAround(link, hostname)) {
      return false
    }
    return (
      next.pathname + next.search !== '/' &&
      (isSameText(picture.getAttribute('alt'), title) ||
        isBeside(next.href, href) ||
        turns.some((it) => it.getAttribute('href') === target))
    )
  }
  const ofSeries = pictures.filter(isOfSeries)
  const targets = uniq(ofSeries.map((it) => it.closest('a')!.getAttribute('href')))
  const isOfOther = parts.some(
    (it) =>
      it.getAttribute('href') === targets[0] &&
      (it.closest(HEADINGS) || /prev/i.test(nameTurn(it))),
  )
  // Several are small pictures of other pages.
  const comics = targets.length === 1 && !isOfOther ? ofSeries : []
  const kept = pictures.filter((it) => comics.includes(it) || !it.closest('a'))
  for (const box of turns.map(findBar)) {
    if (kept.some((it) => box.contains(it))) {
      for (const turn of box.querySelectorAll('a:not(:has(img))')) {
        removeWhole(turn)
      }
    }
  }
  for (const link of new Set(comics.map((it) => it.closest('a')!))) {
    if (link.closest('p')) {
      link.replaceWith(...link.childNodes)
    } else {
      link.removeAttribute('href')
      renameElement(link, 'figure')
    }
  }
}

/** With the table or the list that holds it. */
function removeWhole(turn: Element): void {
  let part = turn
  while (part.parentElement && !part.parentElement.querySelector('img')) {
    part = part.parentElement
  }
  part.remove()
}

/** The largest around it that has but a few words, all of them in links. */
function findBar(turn: Element): Element {
  let box = turn
  while (box.parentElement && isBar(box.parentElement)) {
    box = box.parentElement
  }
  return box
}

function isBar(box: Element): boolean {
  const count = (it: Element) => getLetters(it.textContent).length
  const unseen = sumBy([...box.querySelectorAll('script, style, noscript')], count)
  const linked = sumBy([...box.querySelectorAll('a')], count)
  return linked < SENTENCE && linked + unseen === count(box)
}
