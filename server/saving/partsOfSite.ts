import { getLetters } from './findHeadline'
import { SENTENCE, type Size } from './measureText'

/** Of boxes that a site puts around and between an author's paragraphs, and fills with sentences, too. */
const SITE_NAMES =
  /(?<![a-z])(ads?|advert\w*|author-?(bio|box|card|info)|about-(the-)?author|avatar|footer|modal|outbrain|popup|recirc\w*|related\w*|side-?bar|sponsor(ed)?|taboola)(?![a-z])/i
/** Where something can be ordered. Else it is what subscribers read, or what the author recommends. */
const OFFER_NAMES = /(?<![a-z])(newsletter|paywall|recommend\w*|signup|subscri\w+)(?![a-z])/i
/** Of boxes that stand around the text, and not in it. */
const EDGE_NAMES = /(?<![a-z])(consent|cookie|footer|gdpr)(?![a-z])/i
/** Also of what stands beside it, as in "with-sidebar". */
const SIDE_NAMES = /(?<![a-z])side-?bar(?![a-z])/i
/** Of what others wrote below the text. A single remark may be the author's. */
const TALK_NAMES =
  /(?<![a-z])(comments|comment-(form|list|section|thread)s?|commentaires|comentarios|disqus|kommentare|respond|responses)(?![a-z])/i
/** Of lines that say who wrote the text and when. Within it, they name the authors of other ones. */
const AUTHOR_NAMES =
  /(?<![a-z])(author|byline|dateline|(?<![-_])meta|(article|entry|page|post)-meta)(?![a-z])/i
const LINE_NAMES =
  /(?<![a-z])(banner|copyright|disclaimer|masthead|shar(e|ing)\w*|social|toc)(?![a-z])/i
/** Of boxes with links. A restaurant's menu has none. */
const BAR_NAMES =
  /(?<![a-z])(about|bio|breadcrumbs?|follow|legal|menu|nav\w*|pager|pagination|popular|promo\w*|repl(y|ies)|tags?|trending)(?![a-z])/i
/** The first words of its lists. */
const SITE_WORDS =
  /^((advertisement|also read|contents|follow|(in|on) this (article|page)|more (about|from|on|stories)|most read|popular|read (also|more|next|this)|recommended|related|share|sign up|subscribe|table of contents|trending|you (may|might)|inhalt|lesen sie|mehr zum|teilen|(à )?lire aussi|partager|sommaire|sur le même|compartir|lee también|te puede)(?!\p{L})|verwandte|relacionad)/iu

/** What nobody reads, wherever it stands. */
export const TOOLS =
  'dialog, iframe, link, meta, nav, noscript, object, script, select, style, template, textarea, [role="dialog"]'
export const HEADINGS = 'h1, h2, h3, h4, h5, h6'
const FIELD = 'form input:not([type="hidden"])'
const WHOLE = new Set(
  'h1 h2 h3 h4 h5 h6 pre code svg math blockquote table dl picture video audio embed'.split(' '),
)

/** Whatever its parts are called, they are the author's. */
export const isWhole = (part: Element): boolean => WHOLE.has(part.localName)

export interface Page {
  host: string
  headline: Element | undefined
  sizes: Map<Element, Size>
  size: Size
  /** How much prose all boxes of a class hold together. */
  kinds: Map<string, number>
  /** There was some prose before. */
  hasBegun: boolean
  /** The ids of what the page's links lead to in itself. */
  targets: Set<string>
}

interface Box {
  part: Element
  size: Size
  /** Its class and id. */
  names: string
  page: Page
}

/** Only what is certain: readers lose nothing by a line of the site, but much by a paragraph of the text. */
export function isOfSite(part: Element, page: Page): boolean {
  if (isWhole(part) || (page.headline && part.contains(page.headline))) {
    return false
  }
  const size = page.sizes.get(part)!
  const box = { part, size, names: `${part.className} ${part.id}`, page }
  if (isAroundText(box)) {
    return true
  }
  if (size.prose > 0) {
    return isTalk(box) || isPromotion(box) || isListOfStories(box)
  }
  return (
    isHidden(part, size) ||
    (!isInText(part) &&
      (hasNameOfSite(box) ||
        hasNameOfLine(box) ||
        isBar(part, size) ||
        isListOfLinks(box) ||
        isTeaser(box)))
  )
}

/** The page's head, foot and side. What the text refers to may stand there. */
function isAroundText({ part, size, names, page }: Box): boolean {
  const isSmall = size.prose < page.size.prose / 2
  const isEdge =
    /^(header|footer)$/.test(part.localName) || (EDGE_NAMES.test(names) && !isChapter(part, size))
  return (
    ((isEdge && (page.headline !== undefined || isSmall)) || (SIDE_NAMES.test(names) && isSmall)) &&
    !(part.localName === 'header' && isChapter(part, size)) &&
    ![...part.querySelectorAll('li, p')].some(({ id }) => page.targets.has(id)) &&
    !part.closest('article, main, section')
  )
}

/** A paragraph is the author's whatever its name, unless it leads somewhere. */
const hasNameOfSite = ({ part, size: { linked }, names }: Box): boolean =>
  (SITE_NAMES.test(names) ||
    (OFFER_NAMES.test(names) && (linked > 0 || part.querySelector(FORMS) !== null))) &&
  (part.localName !== 'p' || linked > 0)

const isTalk = ({ part, size: { prose }, names, page }: Box): boolean =>
  TALK_NAMES.test(names) && prose < page.size.prose && !isOnComments(part)

/** Where boxes of one name hold most of the prose, the text stands in them. */
const isPromotion = (box: Box): boolean =>
  hasNameOfSite(box) &&
  (box.page.kinds.get(box.part.className) ?? box.size.prose) < box.page.size.prose / 2 &&
  !isChapter(box.part, box.size)

/** A chapter on "Popular walks" may lead to some of them. */
const isListOfStories = ({ part, size: { words, linked }, page }: Box): boolean =>
  (linked > words / 5 || !part.closest('article, main')) &&
  SITE_WORDS.test(getFirstWords(part)) &&
  hasTeaser(part, page.host)

/** Who wrote the text stands above it. */
const hasNameOfLine = ({ names, page }: Box): boolean =>
  TALK_NAMES.test(names) || LINE_NAMES.test(names) || (!page.hasBegun && AUTHOR_NAMES.test(names))

const isListOfLinks = ({ part, size: { words, linked }, names }: Box): boolean =>
  linked > words / 4 &&
  (BAR_NAMES.test(names) ||
    (SITE_WORDS.test(getFirstWords(part)) && !isSentence(part)) ||
    (words < BAR && part.querySelector(FIELD) !== null))

/** A page may be a list of such links. */
const isTeaser = ({ part, size: { words, linked }, page }: Box): boolean =>
  linked > words * 0.9 &&
  page.size.linked < page.size.words * 0.8 &&
  hasTeaser(part, page.host) &&
  !part.querySelector('figcaption')

/** Longer ones hold more than controls. */
const BAR = 300

const FORMS = 'form, button, textarea'

/** With a heading of its own, as in a paper's "Related work". */
const isChapter = (box: Element, { words, linked }: Size): boolean =>
  linked < words / 10 && box.querySelector(HEADINGS) !== null && !box.querySelector(FORMS)

/** "Follow the installation guide." tells what to do. */
const isSentence = (part: Element): boolean =>
  /[.。]\s*$/.test((part.querySelector('li, p') ?? part).textContent!)

/** A chapter on comments may bear that name. */
function isOnComments(box: Element): boolean {
  const heading = getLetters(box.querySelector(HEADINGS)?.textContent ?? '')
  const name = getLetters(box.id)
  return (
    name !== '' &&
    heading.includes(name) &&
    !box.querySelector('form, textarea, [class*="comment"]')
  )
}

/** What a tab or a slide shows later belongs to the text, and so does the rest of a long line. */
const isHidden = (part: Element, { words, linked }: Size): boolean =>
  (part.getAttribute('aria-hidden') === 'true' ||
    (words - linked < SENTENCE &&
      (part.hasAttribute('hidden') ||
        /display:\s*none|visibility:\s*hidden/i.test(part.getAttribute('style') ?? '')))) &&
  part.getAttribute('role') !== 'tabpanel' &&
  !part.previousElementSibling?.matches(`${HEADINGS}, a, [role="button"], summary, dt`) &&
  part.localName !== 'img' &&
  !part.querySelector('img, pre, table')

/** Of buttons, with nothing beside them but links and numbers, as in "3 likes". */
function isBar(box: Element, { words }: Size): boolean {
  const controls = words < BAR ? [...box.querySelectorAll('button, a')] : []
  return (
    controls.some((it) => it.localName === 'button') &&
    !box.querySelector('img, embed, video') &&
    !/\p{L}/u.test(
      controls
        .reduce((rest, it) => rest.replace(it.textContent!, ' '), box.textContent!)
        .replace(/\d+\s*\p{L}*/gu, ''),
    )
  )
}

/** In a sentence, below a quotation, or the name of a tab. */
const isInText = (part: Element): boolean =>
  part.previousElementSibling?.localName === 'blockquote' ||
  part.closest('[role="tablist"], [role="note"], [class*="quote"]') !== null ||
  part.parentElement!.closest('p') !== null

/** A picture or a heading that leads to another page of the site. */
const hasTeaser = (box: Element, host: string): boolean =>
  [...box.querySelectorAll('a')].some(
    (link) =>
      leadsAround(link, host) &&
      getLength(link) > 0 &&
      (link.closest('h2, h3, h4, h5') ?? link.querySelector('h2, h3, h4, h5, img')),
  )

const FILE = /\.(csv|docx?|epub|odt|pdf|pptx?|xlsx?|zip)$/i

/** To another page of the site, and not to a place in the text or a post of a thread. */
export function leadsAround(link: Element, host: string): boolean {
  const href = link.getAttribute('href') || '#'
  return (
    !href.includes('#') &&
    !FILE.test(href) &&
    (!/^(https?:)?\/\//.test(href) || href.includes(host))
  )
}

/** Of the first line. */
const getFirstWords = (node: Node): string =>
  node.nodeType === 3
    ? node.textContent!.trim()
    : [...node.childNodes].reduce((words, it) => words || getFirstWords(it), '')

export const getLength = (element: Element): number => element.textContent?.trim().length ?? 0
