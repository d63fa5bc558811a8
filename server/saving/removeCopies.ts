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
  const boxes = new Map<string, Element>()
  for (const box of text.querySelectorAll('div[class], section[class]')) {
    if (FOR_SOME_SCREENS.test(box.className) && text.contains(box)) {
      const words = box.textContent!.replace(/\s+/g, '')
      const pictures = [...box.querySelectorAll('[src]')].map((it) => it.getAttribute('src'))
      const content = [words, ...pictures].join(' ')
      const first = boxes.get(content)
      if (!first && words.length > SENTENCE) {
        boxes.set(content, box)
      } else if (first && first.className !== box.className && !first.contains(box)) {
        box.remove()
      }
    }
  }
}
