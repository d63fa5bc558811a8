import { SENTENCE } from './measureText'

const SIZE = '(?:xs|sm|md|lg|x+l|small|medium|large|phone|mobile|tablet|desktop)'
/** Such as "hidden-xs", "d-md-none", "elementor-hidden-mobile", "hide-for-small" and "md:hidden". */
const FOR_SOME_SCREENS = new RegExp(
  `(?<![\\w-])(?:(?:d|(?:elementor-)?hidden|(?:fl-)?visible|hide|show)-(?:(?:on|for)-)?${SIZE}` +
    `|${SIZE}(?::(?:hidden|block|flex|grid)|-(?:only|hidden|hide|show|block)))(?![a-z])`,
)

/**
 * Sites have the same box twice, for phones and for wide screens, and show only one of them. What is repeated for all
 * screens, as a refrain is, has the same classes each time.
 */
export function removeCopies(text: Element): void {
  // Newsrooms draw each of their maps in several sizes, with names of its own.
  for (const graphic of text.querySelectorAll('[class*="artboard"][data-min-width]')) {
    const getWidth = (it: Element) => Number(it.getAttribute('data-min-width') ?? Infinity)
    const others = [...graphic.parentElement!.children].filter((it) => it !== graphic)
    if (others.some((it) => getWidth(it) < getWidth(graphic))) {
      graphic.remove()
    }
  }
  removeClones(text)
  for (const credit of text.querySelectorAll('.credit:not(p *)')) {
    const box = credit.parentElement!
    // Below a photo, whose description may end with it.
    const other = box.querySelector('img') ? null : box.querySelector('p .credit')
    if (other?.textContent === credit.textContent) {
      credit.remove()
    }
  }
  const boxes = new Map<string, Element>()
  for (const box of text.querySelectorAll('div[class], section[class]')) {
    if (FOR_SOME_SCREENS.test(box.className) && text.contains(box)) {
      const content = readContent(box)
      const first = boxes.get(content)
      if (!first && readLetters(box).length > SENTENCE) {
        boxes.set(content, box)
      } else if (first && first.className !== box.className && !first.contains(box)) {
        box.remove()
      }
    }
  }
}

const readLetters = (box: Element): string => box.textContent!.replace(/\s+/g, '')

const listPictures = (box: Element): (string | null)[] =>
  [...box.querySelectorAll('[src]')].map((it) => it.getAttribute('src'))

const readContent = (box: Element): string => [readLetters(box), ...listPictures(box)].join(' ')

const CLONE = /(slide|slick|owl|bx)\S*[\s_-](cloned?|duplicate)(\s|$)/

/** Slides that turn without end have the last ones again before the first, and the first ones after the last. */
function removeClones(text: Element): void {
  for (const slide of text.querySelectorAll('[class*="clone"], [class*="duplicate"]')) {
    const isOriginal = (it: Element) =>
      !CLONE.test(it.className) && readContent(it) === readContent(slide)
    if (CLONE.test(slide.className) && [...slide.parentElement!.children].some(isOriginal)) {
      slide.remove()
    }
  }
  for (const row of text.querySelectorAll('ul:has(> .slide)')) {
    const slides = [...row.children]
    const [first, second, ...others] = slides.map(readContent)
    if (others.length > 1 && first === others.at(-2) && second === others.at(-1)) {
      slides[0]!.remove()
      slides.at(-1)!.remove()
    }
  }
  for (const row of text.querySelectorAll('ul.thumbs')) {
    const isShown = (address: string | null) =>
      [...text.querySelectorAll('[src]')].some(
        (it) => it.getAttribute('src') === address && !row.contains(it),
      )
    if (!readLetters(row) && listPictures(row).every(isShown)) {
      row.remove()
    }
  }
}
