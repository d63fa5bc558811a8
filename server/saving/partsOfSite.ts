import { sumBy } from 'lodash-es'
import { getLetters, isSameText } from './findHeadline'
import { CONTACT, isInline, OWN_PAGE, SENTENCE, type Size } from './measureText'
import { tellsFacts, tellsTimes } from './tellsFacts'
import {
  AD_NAMES,
  AUTHOR_NAMES,
  BAR_NAMES,
  CONTENTS_NAMES,
  EDGE_NAMES,
  ENTRY_NAMES,
  FACT_NAMES,
  INTRODUCTION,
  LINE_NAMES,
  LIST_NAMES,
  NETWORKS,
  OFFER_NAMES,
  OTHER_NAMES,
  PAID_NAMES,
  PLACE_NAMES,
  REMARK_NAMES,
  SHARE_NAMES,
  SHARE_WORDS,
  SIDE_NAMES,
  SITE_NAMES,
  SITE_WORDS,
  TALK_COUNT,
  TALK_HEADING,
  TALK_NAMES,
  TEXT_NAMES,
} from './wordsOfSite'

/** What nobody reads, wherever it stands. AMP has a layout for boxes that only open over the page. */
export const TOOLS = `dialog, iframe, link, meta, nav, noscript, object, script, select, style, template, textarea,
  [role="dialog"], [layout="nodisplay"]`
export const HEADINGS = 'h1, h2, h3, h4, h5, h6'
const FIELD = 'form input:not([type="hidden"])'
const WHOLE = new Set(
  'h1 h2 h3 h4 h5 h6 pre code svg math blockquote table dl picture video audio embed'.split(' '),
)

/** Whatever its parts are called, they are the author's. */
export const isWhole = (part: Element): boolean => WHOLE.has(part.localName)

const LONGEST_PROMOTION = 1000
export const LONGEST_LEAD = 300

export interface Page {
  host: string
  headline: Element | undefined
  sizes: Map<Element, Size>
  size: Size
  /** What boxes of a class hold together. */
  kinds: Map<string, Size & { boxes: number }>
  /** There was some prose before. */
  hasBegun: boolean
  /** How many letters stand below the headline, links left out. */
  above: number
  /** Of the notes that the text leads to. */
  holders: Set<Element>
}

interface Box {
  part: Element
  size: Size
  /** Its class and id. */
  names: string
  page: Page
}

const lookAt = (part: Element, page: Page): Box => {
  const size = page.sizes.get(part)!
  const names = readNames(part, page).replace(PLACE_NAMES, (it) =>
    isColumn(part, page) ||
    (SIDE_NAMES.test(it) ? isBesideParagraph(part, page) : isNoteBelowText(part, page))
      ? ''
      : it,
  )
  return { part, size, names, page }
}

/**
 * A text may have columns, too, such as what a recipe takes beside its steps. The site's stand beside the box with
 * the headline and the text, or lead elsewhere.
 */
function isColumn(part: Element, { headline, sizes }: Page): boolean {
  const { words, linked } = sizes.get(part)!
  if (!headline || words < SENTENCE || linked > words / 3) {
    return false
  }
  let box = part
  while (!box.parentElement!.contains(headline)) {
    box = box.parentElement!
  }
  const top = [...box.parentElement!.children].find((it) => it.contains(headline))!
  return box !== part && sizes.get(box)!.prose > sizes.get(top)!.prose
}

/** Authors put remarks there, where a site has only links. */
const isBesideParagraph = (part: Element, { sizes }: Page): boolean =>
  sizes.get(part)!.linked < sizes.get(part)!.words * 0.4 &&
  [...part.parentElement!.children].some(
    (it) => it !== part && sizes.get(it)!.prose > 0 && [...it.children].every(isInline),
  )

/** A correction, or who paid for a story. By a few of their words they lead to other sites. */
const isNoteBelowText = (part: Element, { host, sizes }: Page): boolean =>
  part.closest('article') !== null &&
  sizes.get(part)!.linked < sizes.get(part)!.words / 3 &&
  !hasLinksAround(part, host) &&
  isSentence(part) &&
  !beginsAsSite(part) &&
  !part.querySelector(FORMS)

/**
 * What others wrote below a text that stands for itself: often more than the text. Below a short one it may be what
 * people look for.
 */
export function isTalk(part: Element, page: Page, shortestText: number): boolean {
  const size = page.sizes.get(part)!
  const counts = (it: Element | null) =>
    page.hasBegun &&
    it?.matches(HEADINGS) === true &&
    ((TALK_COUNT.test(it.textContent!) && !isAboveShares(it)) ||
      (TALK_HEADING.test(it.textContent!) && isAboveRemarks(it)))
  return (
    (page.above > shortestText || size.prose < page.size.prose / 10) &&
    !(page.headline && part.contains(page.headline)) &&
    !isWithinTalk(part) &&
    (counts(part) ||
      (!isWhole(part) &&
        ((TALK_NAMES.test(lookAt(part, page).names) && !saysItsId(part)) ||
          (part.localName !== 'p' && counts(part.previousElementSibling)))))
  )
}

/** As "method-skip_line_comments" does in a manual. What readers write has a shorter one. */
function saysItsId(part: Element): boolean {
  const words = part.id.split(/[-_]+/)
  return (
    words.length > 2 &&
    [words.slice(0, 3), words.slice(-3)].some((it) =>
      getLetters(part.textContent).includes(getLetters(it.join(''))),
    ) &&
    !holdsRemarks(part)
  )
}

/** The answers to one remark are a list in that of all. Where that one is kept, they are what people look for. */
const isWithinTalk = (part: Element): boolean =>
  part.matches('li, ol, ul') &&
  TALK_NAMES.test(part.parentElement?.closest('ol, ul')?.className ?? '')

/** Of a survey's answers, as in "Yes 40%". */
const isAboveShares = ({ nextElementSibling: next }: Element): boolean =>
  next !== null && getLength(next) < BAR && /\d\s?%/.test(next.textContent!)

/** Lessons on programming have chapters on comments. What readers write has a name of its own, a form or a day. */
function isAboveRemarks({ nextElementSibling, parentElement }: Element): boolean {
  const box = nextElementSibling ?? parentElement!
  const isDay = (it: Element) =>
    getLength(it) < SENTENCE && (it.localName === 'time' || DAY.test(it.textContent!))
  return (
    TALK_NAMES.test(`${box.className} ${box.id}`) ||
    holdsRemarks(box) ||
    [...box.querySelectorAll('*')].some(
      (it) => isDay(it) && !it.closest('code, pre') && !it.querySelector('code, pre'),
    )
  )
}

/** Or the time of one. */
export const DAY = /\d([-./] ?\d+){2}|\d:\d\d|\d\.? \p{L}+ 20\d\d|年\d/u

const holdsRemarks = (part: Element): boolean =>
  [...part.querySelectorAll('form, textarea, [class*="comment"]')].some((it) => !it.closest('pre'))

/** As the page itself calls it, for programs. */
const TEXT = '[itemprop="articleBody"], [itemprop="recipeInstructions"]'

/** Only what is certain: readers lose nothing by a line of the site, but much by a paragraph of the text. */
export function isOfSite(part: Element, page: Page): boolean {
  if (
    isWhole(part) ||
    part.localName === 'li' ||
    (page.headline && part.contains(page.headline)) ||
    page.holders.has(part) ||
    part.querySelector(TEXT) !== null
  ) {
    return false
  }
  const box = lookAt(part, page)
  const { size } = box
  if (isAroundText(box)) {
    return true
  }
  if (size.prose > 0) {
    return isPromotion(box) || isListOfStories(box)
  }
  return (
    (isHidden(part, size) && !isOneOfAnswers(box)) ||
    (!isInText(part) &&
      !statesFacts(box) &&
      (hasNameOfSite(box) ||
        hasNameOfLine(box) ||
        isBar(part, size) ||
        isListOfLinks(box) ||
        isTeaser(box)))
  )
}

/** Prices and hours stand in few words, and often beside a link, but are what people keep a page for. */
const statesFacts = (box: Box, tells = tellsFacts): boolean =>
  box.size.linked < box.size.words / 2 &&
  tells(box.part) &&
  !isAdvert(box) &&
  !(OFFER_NAMES.test(box.names) && beginsAsSite(box.part)) &&
  !box.part.querySelector(FIELD)

/** Of a box's kind, and not of its heading. */
function readNames(part: Element, page: Page): string {
  const kinds = [...part.classList].filter((name) => !isOneOfMany(part, name, page))
  const names = isChapterId(part, page.sizes.get(part)!) ? kinds : [...kinds, part.id]
  const { words, linked } = page.sizes.get(part)!
  return TEXT_NAMES.test(partWords(part.className)) ||
    (ENTRY_NAMES.test(part.className) && linked < words / 3)
    ? ''
    : partWords(names.join(' ')).replace(OTHER_NAMES, '')
}

/**
 * Such as answers, or the authors of a list of books. All of them are the text's, however short one is, and so are
 * boxes that hold most of the page.
 */
function isOneOfMany(part: Element, name: string, { kinds, size }: Page): boolean {
  const { boxes, words, linked } = kinds.get(nameKind(part, name))!
  const isOfText = linked < words / 2
  return REMARK_NAMES.test(name)
    ? boxes > 2 && isOfText
    : (boxes > 1 && isOfText && words > size.words / 2) ||
        (boxes > 2 && AUTHOR_NAMES.test(partWords(name)))
}

/** Those of a class that lie equally deep. */
export const nameKind = (part: Element, name: string): string => `${getDepth(part)} ${name}`

const getDepth = ({ parentElement }: Element): number =>
  parentElement ? getDepth(parentElement) + 1 : 0

/**
 * It stands for what the heading says, also in another language. Lists of stories and of remarks have headings, too.
 */
function isChapterId(part: Element, { words, linked }: Size): boolean {
  const heading = getLetters(part.querySelector(HEADINGS)?.textContent ?? '')
  const isSaid = part.id !== '' && heading.includes(getLetters(part.id))
  const first = [...part.children].find((it) => getLength(it) > 0)
  return (
    linked < words / 2 &&
    (isSaid || first?.matches(`${HEADINGS}, header`) === true) &&
    !holdsRemarks(part)
  )
}

const partWords = (names: string): string => names.replace(/([a-z])(?=[A-Z])/g, '$1-')

/** The page's head, foot and side. */
function isAroundText(box: Box): boolean {
  const { part, size, names, page } = box
  if (part.localName === 'p' && size.linked === 0) {
    return false
  }
  const isSmall = size.prose < page.size.prose / 2
  // Recipes and quotations have their own.
  const isEdge =
    (part.localName === 'header' && !page.hasBegun) ||
    (part.localName === 'footer' && isOfUse(part, size)) ||
    (EDGE_NAMES.test(names) && !isChapter(part, size))
  return (
    ((isEdge && (page.headline !== undefined || isSmall)) ||
      (SIDE_NAMES.test(names) && isSmall && !statesFacts(box))) &&
    !(part.localName === 'header' && isChapter(part, size)) &&
    !part.closest('article, main, section')
  )
}

/** It leads somewhere or asks for something, or says what it is. Else it is the author's whatever its name. */
const isOfUse = (part: Element, { linked }: Size): boolean =>
  linked > 0 || part.querySelector(FORMS) !== null || beginsAsSite(part)

/** Of a job or a desk: all that it says stands in boxes of such names. */
const isInAdvert = (part: Element | null | undefined): boolean =>
  part != null &&
  part.localName !== 'body' &&
  (AD_NAMES.test(partWords(part.className)) || isInAdvert(part.parentElement))

const isAdvert = ({ names, page }: Box): boolean =>
  AD_NAMES.test(names) && !isInAdvert(page.headline)

/** Whatever such a box is called, the papers of a meeting are the author's. */
function holdsFiles(part: Element): boolean {
  const links = [...part.querySelectorAll('a[href]')]
  return links.length > 0 && links.every(leadsToFile)
}

export const leadsToFile = (link: Element): boolean =>
  link.hasAttribute('download') || FILE.test(link.getAttribute('href') ?? '')

/** Forums have the names of people in such boxes, too. */
const AVATAR = /avatar/gi

/** A paragraph is the author's whatever its name, unless it leads somewhere. */
const hasNameOfSite = (box: Box): boolean => {
  const { part, size, names } = box
  const { words, linked } = size
  return (
    (isAdvert(box) ||
      (SITE_NAMES.test(words > 0 ? names.replace(AVATAR, '') : names) &&
        isOfUse(part, size) &&
        !holdsFiles(part)) ||
      (OFFER_NAMES.test(names) &&
        !isPaidPart(box) &&
        (linked > words / 10 || part.querySelector(FORMS) !== null))) &&
    (part.localName !== 'p' || linked > words / 2)
  )
}

/** Of the text, which papers name for search engines. What they offer in its place leads on by lines of their own. */
function isPaidPart({ part, names }: Box): boolean {
  const lines = [...part.querySelectorAll('p')].filter((it) => getPlainLength(it) > SENTENCE)
  return (
    PAID_NAMES.test(names) &&
    lines.length > 1 &&
    !beginsAsSite(part) &&
    !part.querySelector(FORMS) &&
    [...part.querySelectorAll('a')].every(
      (link) => lines.some((it) => it.contains(link)) && !OFFER_NAMES.test(link.textContent!),
    )
  )
}

const getPlainLength = (line: Element): number =>
  [...line.querySelectorAll('a')].reduce((rest, it) => rest - getLength(it), getLength(line))

/** Of opening hours or an event. */
const LONGEST_NOTICE = 500

/** Some sentences; the text itself may stand in boxes of such names. */
const isPromotion = (box: Box): boolean =>
  hasNameOfSite(box) &&
  // Offers have a price, too, and among much else may be an hour.
  !(box.size.words < LONGEST_NOTICE && statesFacts(box, tellsTimes)) &&
  (box.page.kinds.get(nameKind(box.part, box.part.className)) ?? box.size).prose <
    Math.min(LONGEST_PROMOTION, box.page.size.prose / 2) &&
  !isChapter(box.part, box.size)

/** A chapter on "Popular walks" may lead to some of them. */
function isListOfStories({ part, size: { words, linked }, page }: Box): boolean {
  const isOfLinks = () =>
    [...part.querySelectorAll(HEADINGS)]
      .slice(1)
      .every((it) => it.querySelector('a') ?? it.closest('a'))
  return (
    beginsAsSite(part) &&
    // "In this article, we compare five kettles" begins one.
    getFirstWords(part).length < SENTENCE &&
    hasTeaser(part, page.host) &&
    (isBesideArticle(part, page) || !holdsParagraphs(part, page.host, page.sizes)) &&
    (linked > words / 5 ||
      !part.closest('article, main') ||
      (!/^(popular|recommended)/i.test(getFirstWords(part)) && isOfLinks()))
  )
}

/** There may be the whole of the next story. Some articles hold only the headline and a lead. */
function isBesideArticle(part: Element, { headline, sizes }: Page): boolean {
  const article = headline?.closest('article')
  return article != null && !article.contains(part) && sizes.get(article)!.prose > LONGEST_LEAD
}

/** Of what a card says about its story. */
const LONGEST_EXCERPT = 400
/** Of two lines that sell a newsletter. */
const LONGEST_OFFER = 4 * SENTENCE

/**
 * In a list of stories, each line belongs to a card. An author's stand in a row, longer than an excerpt where it is right
 * below the name of a story, or below the box of a whole list.
 */
export function holdsParagraphs(part: Element, host: string, sizes: Map<Element, Size>): boolean {
  const getProse = (line: Element) => {
    const { words, linked, prose } = sizes.get(line)!
    return line.matches('div, p') && linked < words / 5
      ? prose - sumBy([...line.children], (it) => sizes.get(it)!.prose)
      : 0
  }
  const findAbove = (line: Element): Element | undefined =>
    line === part ? undefined : (line.previousElementSibling ?? findAbove(line.parentElement!))
  const listRow = (line: Element | undefined): Element[] =>
    line && getProse(line) > 0 ? [line, ...listRow(findAbove(line))] : []
  return [part, ...part.querySelectorAll('div, p')].some((line) => {
    const row = listRow(line)
    const above = row.length > 0 ? findAbove(row.at(-1)!) : undefined
    const leadsOn = above !== undefined && hasTeaser(above, host)
    const isExcerpt = row.length < 2 || (leadsOn && above.matches(HEADINGS))
    return (
      sumBy(row, getProse) > (isExcerpt ? LONGEST_EXCERPT : LONGEST_OFFER) ||
      (leadsOn && beginsAsSite(above) && !isHeading(above))
    )
  })
}

const isHeading = (box: Element): boolean =>
  getLength(box.querySelector(HEADINGS) ?? box) === getLength(box)

/** Who wrote the text stands above it, and so does when and where a concert is. */
function hasNameOfLine({ part, size, names, page }: Box): boolean {
  const isOfLinks = size.linked > size.words / 2
  return (
    (LINE_NAMES.test(names) && isOfUse(part, size)) ||
    (SHARE_NAMES.test(names) && (isOfLinks || leadsToNetwork(part))) ||
    (!page.hasBegun &&
      (AUTHOR_NAMES.test(names) ||
        (FACT_NAMES.test(names) && (isOfLinks || part.querySelector(AUTHORS) !== null))))
  )
}

const leadsToNetwork = (part: Element): boolean =>
  [...part.querySelectorAll('a, button')].some((it) => NETWORKS.test(it.outerHTML))

const isListOfLinks = ({ part, size: { words, linked }, names, page }: Box): boolean =>
  linked > words / 4 &&
  !holdsFiles(part) &&
  !(CONTENTS_NAMES.test(names) && isListOfChapters(part, page)) &&
  (BAR_NAMES.test(names) ||
    (linked > words / 2 && LIST_NAMES.test(names)) ||
    (beginsAsSite(part) &&
      !isSentence(part) &&
      !tellsOfEach(part) &&
      (SHARE_WORDS.test(getFirstWords(part)) || hasLinksAround(part, page.host))) ||
    (words < BAR && part.querySelector(FIELD) !== null))

/** Which a page of a book begins with, or is. Beside an article, it is the site's. */
const isListOfChapters = (part: Element, { host, size }: Page): boolean =>
  size.linked > size.words / 3 && hasLinksAround(part, host)

const isPageOfLinks = ({ size }: Page): boolean => size.linked >= size.words * 0.8

/**
 * A page may be a list of such links below a short introduction, or tell of what each of them leads to. One heading
 * alone may be the text's.
 */
const isTeaser = ({ part, size: { words, linked }, page }: Box): boolean =>
  linked > words * 0.9 &&
  !(page.size.prose < LONGEST_LEAD && words > page.size.words / 3) &&
  !isPageOfLinks(page) &&
  hasTeaser(part, page.host) &&
  !isChapterOfCards(part, page) &&
  // In the last chapter of a guide, no text follows the cards.
  !(part.querySelector('p') && isChapterOfCards(findFirstOfKind(part, page), page)) &&
  !part.querySelector('figcaption') &&
  (part.querySelector('img') !== null || listLinksAround(part, page.host).length > 1) &&
  listPeers(part).filter((it) => it.className === part.className && hasTeaser(it, page.host))
    .length < 3

/**
 * Cards that make a chapter: right below its heading, or with more text to follow and short names, as those of stories
 * are longer. Guides end with such cards, too, which say what each is but have no pictures.
 */
function isChapterOfCards(part: Element, page: Page): boolean {
  const { host, sizes } = page
  const isOfText = (heading: Element) => !hasLinksAround(heading, host) && !beginsAsSite(heading)
  const [first, ...others] = part.children
  if (first?.matches(HEADINGS) && isOfText(first)) {
    return others.some((it) => it.querySelector(HEADINGS) && isChapterOfCards(it, page))
  }
  const row = findGrid(part)
  const parts = [...sizes.keys()]
  const above = parts.slice(0, parts.indexOf(row)).filter((it) => !it.contains(row))
  // Headings may stand in boxes of their own.
  const last = above.findLast(
    (it) => it.matches(HEADINGS) || sizes.get(it)!.prose > 0 || beginsAsSite(it),
  )
  const hasHeading = last?.matches(HEADINGS) === true && isOfText(last)
  const names = [...part.querySelectorAll(HEADINGS)]
  const isNamed = (length: number) =>
    names.length === part.querySelectorAll('a').length &&
    names.every((it) => getLength(it) < length)
  return (
    (isNamed(SENTENCE / 1.5) &&
      part.querySelector('p') !== null &&
      (hasHeading || !part.querySelector('img'))) ||
    ((hasHeading || isNamed(SENTENCE / 3)) &&
      parts.slice(parts.indexOf(row)).some((it) => {
        const { prose, linked, words } = sizes.get(it)!
        return !row.contains(it) && prose > words / 2 && linked < words / 10
      }))
  )
}

/** Boxes with cards that have the same name and lie equally deep. */
const findFirstOfKind = (part: Element, { host, sizes }: Page): Element =>
  [...sizes.keys()].find(
    (it) =>
      it.className === part.className && getDepth(it) === getDepth(part) && hasTeaser(it, host),
  ) ?? part

/** The box that holds the card with all others of its kind. */
function findGrid(card: Element): Element {
  const row = findRow(card)
  const cards = [...row.parentElement!.children]
  const isOfMany =
    cards.length > 1 &&
    cards.every(
      (it) => it.className === row.className && (it.matches('a') || it.querySelector('a')),
    )
  return isOfMany ? findGrid(row.parentElement!) : row
}

/** Beside it, or each in a row of its own. */
const listPeers = ({ parentElement }: Element): Element[] =>
  [...(parentElement!.parentElement ?? parentElement!).children].flatMap((row) => [...row.children])

/** Longer ones hold more than controls. */
const BAR = 300

const AUTHORS = '[rel="author"], [class*="author"], [class*="byline"]'

const FORMS = 'form, button, textarea'

/** With a heading of its own, as in a paper's "Related work". */
const isChapter = (box: Element, { words, linked }: Size): boolean =>
  linked < words / 10 && box.querySelector(HEADINGS) !== null && !box.querySelector(FORMS)

/** "Follow the guide to install it" tells what to do. The site's lines end with what they lead to. */
function isSentence(part: Element): boolean {
  const line = findFirstLine(part)
  const text = line.textContent!
  const link = [...line.querySelectorAll('a')].at(-1)?.textContent ?? text
  return (
    /[\p{L}:]/u.test(text.slice(text.lastIndexOf(link) + link.length)) ||
    /[.。]\s*$/.test((part.querySelector('li, p') ?? part).textContent!)
  )
}

/** As in "Rabies, 3 doses". Beside its links, a site puts days and names into boxes of their own. */
function tellsOfEach(part: Element): boolean {
  const items = [...part.querySelectorAll(part.querySelector('li') ? 'li' : 'p:has(a)')]
  const hasNamedColumns = part.querySelector('th') !== null
  return (
    hasNamedColumns ||
    (items.length > 0 &&
      items.every((item) =>
        [...item.childNodes].some((it) => it.nodeType === 3 && /[\p{L}\d]/u.test(it.textContent!)),
      ))
  )
}

function findFirstLine(part: Element): Element {
  const first = [...part.childNodes].find((it) => it.textContent!.trim())
  return first && !isInline(first) ? findFirstLine(first as Element) : part
}

/** What a tab, a slide or an answer shows later belongs to the text, and so does the rest of a long line. */
export const isHidden = (part: Element, { words, linked }: Size): boolean =>
  (isSaidTwice(part) || (words - linked < SENTENCE && isUnseen(part))) &&
  part.getAttribute('role') !== 'tabpanel' &&
  !(isInline(part)
    ? /^(\.{3}|…)$/.test((part.previousElementSibling?.textContent ?? '').trim())
    : linked < words / 2
      ? isOpened(part)
      : isAnswer(part)) &&
  part.localName !== 'img' &&
  !part.querySelector('img, pre, table')

/** A list of links is one where most that is folded like it are words. */
function isOneOfAnswers({ part, size, page }: Box): boolean {
  const kind = page.kinds.get(nameKind(part, part.className))
  return (
    !isInline(part) &&
    size.linked > size.words / 2 &&
    part.querySelector('a[href]:not([href^="#"])') !== null &&
    kind !== undefined &&
    kind.linked < kind.words / 2 &&
    isOpened(part)
  )
}

const isUnseen = (part: Element): boolean =>
  part.hasAttribute('hidden') ||
  /display:\s*none|visibility:\s*hidden/i.test(part.getAttribute('style') ?? '')

/**
 * What screen readers leave out is said to them in other words. These stand in the text, too, unless they are a
 * picture's description or a label.
 */
function isSaidTwice(part: Element): boolean {
  const labelled = part.parentElement?.closest('[aria-label]')
  return (
    part.getAttribute('aria-hidden') === 'true' &&
    part.localName !== 'figcaption' &&
    !(labelled && isSameText(labelled.textContent, labelled.getAttribute('aria-label')!))
  )
}

/** Before it, or before all boxes of its kind, or that are hidden, too. */
function findOpener(part: Element): Element | null {
  const { previousElementSibling: opener } = part
  return opener && ((part.className && opener.className === part.className) || isUnseen(opener))
    ? findOpener(opener)
    : (opener ?? part.parentElement!.previousElementSibling)
}

/** By what stands before it: a heading, a question, a button or a few words. */
function isOpened(part: Element): boolean {
  const opener = findOpener(part)
  const controls = 'a, button, summary, [role="button"], [role="tab"], [type="button"]'
  return (
    opener !== null &&
    (opener.matches(`${HEADINGS}, dt, ${controls}`) ||
      opener.querySelector(controls) !== null ||
      (getLength(opener) > 0 && getLength(opener) < SENTENCE) ||
      opener.textContent!.trim().endsWith('?'))
  )
}

const BUTTON = 'button, [role="button"]'

/** To a question or a heading that can be pressed, whatever it holds. A site's menus are opened by buttons alone. */
function isAnswer(part: Element): boolean {
  const opener = findOpener(part)
  return (
    opener !== null &&
    (opener.matches('dt') ||
      opener.textContent!.trim().endsWith('?') ||
      (/accordion|expansion-panel/i.test(opener.className) && opener.matches(BUTTON)) ||
      [opener, ...opener.querySelectorAll(`${HEADINGS}, [role="heading"]`)].some(
        (it) => it.matches(`${HEADINGS}, [role="heading"]`) && it.querySelector(BUTTON) !== null,
      ))
  )
}

const COUNT =
  /(?<![\d:.,] ?)\d{1,3}([.,]\d+)?\s?([km](?!\p{L})|comments?|likes?|replies|shares?|views?|votes?)?(?! ?[\d:.,])/iu

/**
 * Of buttons, with nothing beside them but counts and links that name nothing. A day, a price, "2 eggs" or what "+"
 * raises is more.
 */
function isBar(box: Element, { words }: Size): boolean {
  const controls = words < BAR ? [...box.querySelectorAll('button, a')] : []
  const links = controls.filter((it) => it.localName === 'a')
  return (
    links.length < controls.length &&
    !controls.some((it) => it.textContent!.trim() === '+') &&
    !box.querySelector('img, embed, output, video') &&
    !/[\p{L}\d\p{Sc}]/u.test(
      controls
        .reduce((rest, it) => rest.replace(it.textContent!, ' '), box.textContent!)
        .replace(COUNT, ''),
    ) &&
    !(links.length > 0 && links.every(isName))
  )
}

/**
 * Of whom to call, or of an entry: each of a list has a button of its own and another name, where links that do something
 * say the same each time.
 */
function isName(link: Element): boolean {
  if (link.matches(CONTACT)) {
    return /[@\d]/.test(link.textContent!)
  }
  let entry = link.parentElement!
  while (!entry.querySelector('button')) {
    entry = entry.parentElement!
  }
  const next = findNextEntry(entry)
  return (
    next != null &&
    [entry, next].every(hasOwnButton) &&
    !isSameText(next.querySelector('a')!.textContent, link.textContent!)
  )
}

/** Or the one before, beside it or in a row of its own. */
function findNextEntry(entry: Element): Element | null | undefined {
  const row = entry.parentElement!
  return [
    entry.nextElementSibling,
    entry.previousElementSibling,
    ...(row.nextElementSibling?.children ?? []),
    ...(row.previousElementSibling?.children ?? []),
  ].find((it) => it?.localName === entry.localName && it.className === entry.className)
}

/** Stories have headings, and what can be followed is the site's. */
function hasOwnButton(entry: Element): boolean {
  const [link, ...others] = entry.querySelectorAll('a')
  const button = entry.querySelector('button')
  return (
    button !== null &&
    !beginsAsSite(button) &&
    /\p{L}/u.test(link?.textContent ?? '') &&
    others.length === 0 &&
    !entry.querySelector(HEADINGS)
  )
}

/** The names of tabs lead to nothing but the boxes below, one to each. */
export function isRowOfTabs(part: Element): boolean {
  const boxes = findRow(part).nextElementSibling?.children ?? []
  const targets = [...part.querySelectorAll('a')].map((it) => it.getAttribute('href') || '#')
  return (
    targets.length > 1 &&
    targets.length === boxes.length &&
    targets.every((it, at) => it === '#' || it === `#${boxes[at]?.id}`)
  )
}

/** With the boxes that hold nothing else. */
export function findRow(part: Element): Element {
  const isAlone = !part.nextElementSibling && !part.previousElementSibling
  return isAlone && part.parentElement?.matches('div, ul') ? findRow(part.parentElement) : part
}

/** In a sentence, below a quotation, or the name of a tab. */
const isInText = (part: Element): boolean =>
  isRowOfTabs(part) ||
  part.querySelector('[role="tablist"]') !== null ||
  // What a step needs.
  (!isInline(part) && part.closest('ol > li')?.querySelector(HEADINGS) != null) ||
  part.previousElementSibling?.localName === 'blockquote' ||
  part.closest('[role="tablist"], [role="note"], [class*="quote"]') !== null ||
  part.parentElement!.closest(isInline(part) ? 'li, p' : 'p') !== null

/** A picture or a heading that leads to another page of the site. */
const hasTeaser = (box: Element, host: string): boolean =>
  [...box.querySelectorAll('a')].some(
    (link) =>
      leadsAround(link, host) &&
      getLength(link) > 0 &&
      (link.closest('h2, h3, h4, h5') ?? link.querySelector('h2, h3, h4, h5')),
  )

/** What follows its name says how to fetch it. Programs of authorities and councils give only its number. */
const FILE =
  /\.(avif|csv|docx?|epub|gif|ics|jpe?g|od[pst]|pdf|png|pptx?|svg|webp|xlsx?|zip)(?=$|[/?&])|\/downloads?\/(file\/|\d)|\/\d+\/download(?=$|\?)|[?&](eID=dumpFile|wpdmdl=)|\/:[bpwx]:\//i

/** A list of books, or of people, leads elsewhere. */
export const hasLinksAround = (part: Element, host: string): boolean =>
  listLinksAround(part, host).length > 0

const listLinksAround = (part: Element, host: string): Element[] =>
  [...part.querySelectorAll('a')].filter((link) => leadsAround(link, host))

/** To another page of the site, and not to a place in the text, a post of a thread or the form that changes it. */
export function leadsAround(link: Element, host: string): boolean {
  const href = link.getAttribute('href') || '#'
  return (
    !/#|[?&]action=edit|^(javascript|mailto|tel):/.test(href) &&
    !leadsToFile(link) &&
    !link.matches(OWN_PAGE) &&
    (!/^(https?:)?\/\//.test(href) || href.includes(host))
  )
}

/** Of the first line. */
const getFirstWords = (node: Node): string =>
  node.nodeType === 3
    ? node.textContent!.trim()
    : [...node.childNodes].reduce((words, it) => words || getFirstWords(it), '')

export const getLength = (element: Element): number => element.textContent?.trim().length ?? 0

export function beginsAsSite(part: Element): boolean {
  const words = getFirstWords(part)
  return SITE_WORDS.test(words) && !INTRODUCTION.test(words)
}

/** Some sites put it before an author's ids, and take it away by a script. */
export const SITE_PREFIX = 'user-content-'

/** The ids of what its links lead to in itself. */
export const listTargets = (text: Element): Set<string> =>
  new Set(
    [...text.querySelectorAll('a[href^="#"]:not([href="#"])')].flatMap((link) => {
      const name = link.getAttribute('href')!.slice(1)
      return [name, `${SITE_PREFIX}${name}`]
    }),
  )
