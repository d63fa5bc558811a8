import { getLetters } from './findHeadline'

/** What a site puts between an author's paragraphs, by the names of its boxes and by their first words. */
const SITE_NAMES =
  /(?<![a-z])(ads?|advert\w*|author|bio|breadcrumbs?|byline|comments?|cookies?|dateline|follow|menu|meta|nav\w*|newsletter|pagination|popular|promo\w*|recirc\w*|recommend\w*|related\w*|shar(e|ing)\w*|signup|social|sponsor\w*|subscri\w+|tags?|teasers?|toc|trending|widget)(?![a-z])/i
const SITE_WORDS =
  /^(advertisement|also read|contents|follow|(in|on) this (article|page)|more (about|from|on|stories)|most read|popular|read (also|more|next|this)|recommended|related|share|sign up|subscribe|table of contents|trending|you (may|might)|inhalt|lesen sie|mehr zum|teilen|verwandte|(à )?lire aussi|partager|sommaire|sur le même|compartir|lee también|relacionad|te puede)/i

/** Of boxes that stand beside the text. */
const SIDE_NAMES =
  /(?<![a-z])(about|banner|consent|copyright|disclaimer|disqus|footer|gdpr|header|hidden|legal|masthead|modal|popup|repl(y|ies)|respon(d|ses?)|side-?bar)(?![a-z])/i

const SITE_TAGS = new Set('script style noscript template nav form header footer'.split(' '))

export const HEADINGS = 'h1, h2, h3, h4, h5, h6'

export const getNames = (box: Element): string => `${box.className} ${box.id}`

export const hasSiteName = (names: string): boolean => SITE_NAMES.test(names)

export const isNamedForSite = (box: Element, names = getNames(box)): boolean =>
  SITE_NAMES.test(names) || SIDE_NAMES.test(names)

export const isOfSite = (box: Element): boolean =>
  SITE_TAGS.has(box.localName) ||
  isBar(box) ||
  box.querySelector('nav, form, input, a :is(h2, h3, h4)') !== null ||
  (SIDE_NAMES.test(getNames(box)) &&
    ['div', 'ul', 'table'].includes(box.localName) &&
    !box.querySelector(HEADINGS)) ||
  [...box.querySelectorAll('a:has(img)')].some((it) => !leadsToPicture(it) && !isCaptioned(it)) ||
  SITE_WORDS.test(box.textContent?.trim() ?? '') ||
  // In code, which may stand outside of any "pre", only remarks are called so.
  [box, ...box.querySelectorAll('[class]:not(span.comment), [id]')].some((it) =>
    SITE_NAMES.test(getNames(it)),
  )

/** Of buttons, with nothing beside them but links and numbers, as in "3 likes". */
export function isBar(box: Element): boolean {
  const controls = [...box.querySelectorAll('button, a')]
  return (
    getLength(box) < 300 &&
    controls.some((it) => it.localName === 'button') &&
    !box.querySelector('img, embed, video') &&
    !/\p{L}/u.test(
      controls
        .reduce((words, it) => words.replace(it.textContent!, ' '), box.textContent!)
        .replace(/\d+\s*\p{L}*/gu, ''),
    )
  )
}

const posts = new WeakSet<Element>()

/** Whatever stands in it, the box belongs to the text. */
export const markAsPost = (box: Element): unknown => posts.add(box)

export const isPost = (box: Element): boolean => posts.has(box)

/** Below the last paragraph stands the end of the text, or else what there is to read on the site. */
export const isEnding = (part: Element): boolean => getLinkedShare(part) < 0.2 && !isOfSite(part)

/** Of a box with prose. A chapter on comments may bear that name, and hold buttons and linked pictures. */
export function isProseOfSite(box: Element): boolean {
  if (posts.has(box)) {
    return false
  }
  if (box.localName === 'p') {
    return SITE_NAMES.test(getNames(box))
  }
  const heading = box.querySelector(HEADINGS)
  const isChapter =
    heading !== null &&
    getLetters(box.id).includes(getLetters(heading.textContent)) &&
    getLinkedShare(box) < 0.1
  const names = isChapter ? box.className : getNames(box)
  return (
    isNamedForSite(box, names) ||
    (heading
      ? box.querySelector('form, textarea, [class*="comment-"], a :is(h2, h3, h4)') !== null ||
        heading.querySelector('a[href]:not([href*="#"])') !== null ||
        (SITE_WORDS.test(heading.textContent!.trim()) &&
          box.querySelector(':is(h2, h3, h4, h5) a[href]:not([href*="#"])') !== null)
      : isOfSite(box))
  )
}

const leadsToPicture = (link: Element): boolean =>
  /\.(avif|gif|jpe?g|png|webp)\b/i.test(link.getAttribute('href') ?? '')

export const HIDDEN_ID = 'data-hidden-id'

/** From Readability, which judges a box by them. */
export function hideNames(element: Element): void {
  // The class of a picture says whether it is loaded late.
  if (!['img', 'picture'].includes(element.localName)) {
    if (element.id) {
      element.setAttribute(HIDDEN_ID, element.id)
      element.removeAttribute('id')
    }
    element.removeAttribute('class')
  }
}

/** In a gallery each picture may lead to a page of its own, but what stands below it does not. */
const isCaptioned = (link: Element): boolean => {
  const holder = link.closest('dl, figure, table')
  const caption = holder?.querySelector('dd, figcaption') ?? holder ?? link.parentElement!
  return getLength(caption) > 0 && getLinkedShare(caption) < (holder ? 0.5 : 0.01)
}

export const getLength = (element: Element): number => element.textContent?.trim().length ?? 0

export const getLinkedShare = (element: Element): number =>
  [...element.querySelectorAll('a')].reduce((sum, link) => sum + getLength(link), 0) /
  Math.max(1, getLength(element))
