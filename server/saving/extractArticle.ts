import { Readability } from '@mozilla/readability'
import { parseHTML } from 'linkedom'
import { uniq } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { parseFragment } from '../content/contentDom'
import { embedPlayers, linkBelowPlayers, linkCharts } from '../content/embedPlayers'
import { keepSizes } from '../content/keepSizes'
import { writeInLine } from '../content/writeInLine'
import { spokenParagraphsOf } from '../listening/spokenParagraphs'
import { addAnswers } from './addAnswers'
import { applyOwnSheets } from './applyOwnSheets'
import { completePage } from './completePage'
import { countWords } from './countWords'
import { drawFormulas, readTypesetting } from './drawFormulas'
import { findAboveText } from './findAboveText'
import { isHeadingOf, isSameText, removeReadings } from './findHeadline'
import { findLanguage } from './findLanguage'
import { endWithLink, findNextChapter } from './findNextChapter'
import { findText } from './findText'
import { findHeadings, findTitle } from './findTitle'
import { flowProse } from './flowProse'
import { forgetSubjects } from './forgetSubjects'
import { isCutForGuests } from './isCutForGuests'
import { keepButtonWords } from './keepButtonWords'
import { keepCode } from './keepCode'
import { keepComics } from './keepComics'
import { keepDrawings } from './keepDrawings'
import { keepFormulas } from './keepFormulas'
import { emptyNamedIcons, keepIcons } from './keepIcons'
import { keepSmileys } from './keepSmileys'
import { keepVerse } from './keepVerse'
import { makeTables } from './makeTables'
import { measureText } from './measureText'
import { nameTabs } from './nameTabs'
import { nestAnswers } from './nestAnswers'
import { nestLists } from './nestLists'
import { getLength, HEADINGS } from './partsOfSite'
import { raiseNoteMarks } from './raiseNoteMarks'
import { isByline, readName } from './readName'
import { type Data, readThings } from './readThings'
import { removeControls } from './removeControls'
import { removeCopies } from './removeCopies'
import { removeHiddenStart } from './removeHiddenStart'
import { removeUnseenWords } from './removeUnseenWords'
import { renameElement } from './renameElement'
import { setNotesApart } from './setNotesApart'
import { shorten } from './shorten'
import { decode, shortenInnerLinks } from './shortenInnerLinks'
import { showEmailAddresses } from './showEmailAddresses'
import { showLateCaptions } from './showLateCaptions'
import { showLateNumbers } from './showLateNumbers'
import { showLateParts } from './showLateParts'
import { showLatePictures } from './showLatePictures'
import { showTextsToCopy } from './showTextsToCopy'
import { showWordsOfElements } from './showWordsOfElements'
import { preferOwnZone, startOfDay } from './startOfDay'
import { readWriters, tidyPaper } from './texPapers'
import { tidyLine } from './tidyLine'
import { tidyLinkCards } from './tidyLinkCards'
import { tidyText } from './tidyText'
import { writeChords } from './writeChords'
import { findLocale, writeDates } from './writeDates'

export interface Article {
  title: string
  author: string
  siteName: string
  summary: string
  imageUrl: string
  language: string
  /** Midnight UTC of the day. */
  publishedDate: number | null
  /** Empty where only scripts would fill the page. */
  html: string
  wordCount: number
  /** Only subscribers would get the rest. */
  isCut: boolean
  /** The feed that the page names as its own. */
  feedUrl?: string
}

/** Who wrote the text, and else what is only named after an author. */
const AUTHORS = [
  '[itemprop="author"] [itemprop="name"], .p-author, .author .fn',
  '.byline, [rel="author"]:not([href="/"]), .fic-header [href^="/profile/"]',
  // In a byline that says more.
  '[rel="author"]:not([href="/"])',
  '[itemprop*="author"], [class*="author" i]:not(.entry, .hentry)',
  '[class*="byline" i]:not(p *), .firma',
]
const LONGEST_NAME = 100
/** Such things have days of their own. */
const BESIDE_TEXT = 'aside *, [itemprop="comment"] *, [itemprop="review"] *, [itemprop="video"] *'
/**
 * What only subscribers can read, as nobody sees it in cipher, the answers of forms that nobody has sent, and a menu
 * that only its names tell from the posts.
 */
const UNSEEN_OR_OF_SITE = `base, template, .mw-editsection, .encrypted-content, .w-form-done, .w-form-fail,
  .mailpoet_message, #hnmain table:has(.hnname)`
const QUOTATION =
  ':is(div, td):is(.bbcode_quote, .blockquote, .quote):not(:has(blockquote, form), blockquote *)'
/** By which a heading leads to itself. */
const PLACE_SIGN = /^\s*[#§¶🔗\u200b\p{Co}]\s*$/u
/** What networks call a post, as in "Ann Lee (@ann@site.example)", or "Ann Lee (@ann) on Site". */
const POSTER = /^(.*) \(@[^\s()]+\)( on \S+)?$/

/** The readable part of a web page. One without may still have a name; if not, there is nothing to give. */
export function extractArticle(page: string, url: string): Article | undefined {
  const { document } = parseHTML(completePage(page)) as unknown as { document: Document }
  // Any word or picture before it ends the head.
  const titles = document.querySelectorAll('title:not(svg title)')
  document.head.prepend(...[...titles].slice(0, 1))
  const base = findBase(document.querySelector('base[href]')?.getAttribute('href') ?? '', url)
  forgetSubjects(document)
  removeControls(document)
  emptyNamedIcons(document)
  removeUnseenWords(document)
  raiseNoteMarks(document)
  keepFormulas(document)
  showLateParts(document)
  tidyLinkCards(document)
  showWordsOfElements(document)
  const typesetting = readTypesetting(document)
  setNotesApart(document)
  const scholars = readScholars(document) || readWriters(document)
  tidyPaper(document)
  flowProse(document.body)
  keepCode(document)
  keepVerse(document)
  showTextsToCopy(document)
  applyOwnSheets(document)
  keepSizes(document)
  makeTables(document)
  nestLists(document)
  writeDates(document)
  // Forums have boxes for them, whose end only styles show.
  for (const box of document.querySelectorAll(QUOTATION)) {
    const quotation = document.createElement('blockquote')
    quotation.append(...box.childNodes)
    box.append(quotation)
  }
  // What a template holds is not on the page, unless it is the inside of an element of the site's own.
  for (const element of document.querySelectorAll('template[shadowrootmode]')) {
    renameElement(element, 'div')
  }
  // Archives of newsletters show each letter in a frame.
  for (const frame of document.querySelectorAll('iframe[srcdoc]:not([src])')) {
    const letter = parseHTML(completePage(frame.getAttribute('srcdoc')!)).document.body
    if (getLength(letter) > TEXT_LENGTH) {
      frame.replaceWith(...letter.childNodes)
    }
  }
  for (const element of document.querySelectorAll(UNSEEN_OR_OF_SITE)) {
    element.remove()
  }
  for (const link of document.querySelectorAll('a[href*="#"]:not([href$="#"])')) {
    if ((PLACE_SIGN.test(link.textContent) && !isInSentence(link)) || leadsToHeadingBefore(link)) {
      // Empty, as others may lead there, too.
      link.replaceChildren()
    }
  }
  const baseElement = document.createElement('base')
  baseElement.setAttribute('href', base)
  document.head.prepend(baseElement)
  const meta = (...names: string[]) =>
    names
      .map((name) =>
        document
          .querySelector(`meta[property="${name}" i], meta[name="${name}" i]`)
          ?.getAttribute('content')
          ?.trim(),
      )
      .find(Boolean) ?? ''
  const image = meta('og:image', 'twitter:image')
  const poster = meta('og:type') === 'article' ? POSTER.exec(meta('og:title'))?.[1] : undefined
  // Networks show it only by script, but have all of it in the page's head.
  const post = poster === undefined && !isShownByWidget(document, url) ? '' : meta('og:description')
  const published =
    meta(
      'article:published_time',
      'date',
      'dc.date',
      'dc.date.issued',
      'OriginalPublicationDate',
      'citation_date',
      'citation_publication_date',
    ) ||
    document
      .querySelector(`meta[itemprop="datePublished"]:not(${BESIDE_TEXT})`)
      ?.getAttribute('content') ||
    findAboveText(document, 'time[datetime]:not([itemprop="dateModified"])')?.getAttribute(
      'datetime',
    )
  const shownDates = [...document.querySelectorAll('time[datetime]')].map(
    (it) => it.getAttribute('datetime')!,
  )
  const linesAbove = AUTHORS.map((selector) => readAuthors(findAboveText(document, selector)))
  const authorAbove =
    linesAbove.find((line) => areNames(readName(line))) ??
    // What stands in a line of another name may be the number of comments.
    linesAbove.slice(0, -1).find((line) => line.trim() && line.length < LONGEST_NAME)

  const feedLink = document
    .querySelector(
      'link[rel="alternate"][type="application/rss+xml"], link[rel="alternate"][type="application/atom+xml"]',
    )
    ?.getAttribute('href')

  const pageTitle = tidyLine(document.title).replace(/^(untitled( document)?|new page \d*)$/i, '')
  const headings = findHeadings(document, base, url)
  embedPlayers(document)
  if (!post) {
    showTextForNoScripts(document)
  }
  keepSmileys(document)
  writeChords(document)
  addAnswers(document)
  showEmailAddresses(document)
  showLatePictures(document)
  showLateCaptions(document)
  showLateNumbers(document)
  keepIcons(document)
  keepDrawings(document)
  keepButtonWords(document)
  const facts = readFacts(document)
  const title = findTitle(headings, {
    pageTitle,
    foundTitle: facts.title ?? '',
    isOwnTitle: meta('og:title', 'twitter:title') !== '',
    siteName: meta('og:site_name'),
  })
  const byline = readName(facts.byline ?? '')
  const above = readName(authorAbove ?? '')
  const isOther = areNames(above) && isNameOfSite(byline, facts.siteName ?? '')
  const author = scholars || (isOther ? above : byline || above || (poster ?? ''))

  shortenLinksToPage(document, base, url)
  keepComics(document, title, new URL(url))
  const next = findNextChapter(document, base, url)
  const text = findText(document, title, headings.namesOfSite, new URL(url))
  const ownLanguage = nameLanguage(text)
  // Not before: of two boxes, the first may stand in the site's menu or foot.
  removeCopies(text)
  removeHiddenStart(text)
  linkCharts(text)
  linkBelowPlayers(text)
  nameTabs(text)
  endWithLink(text, next)
  nestAnswers(text)
  tidyText(text, base)
  const heading = [...text.querySelectorAll('h2')].find((it) => isHeadingOf(it, title))
  heading?.remove()
  if (typesetting) {
    drawFormulas(text, typesetting)
  }
  shortenInnerLinks(text, url)
  const first = text.querySelector('p')
  if (first && isByline(readWords(first), author)) {
    first.replaceWith(...first.querySelectorAll('img, video, audio, embed'))
  }
  if (post && isOfLinks(text)) {
    text.replaceChildren(...post.split(/\n+/).map((line) => makeParagraph(document, line)))
  }
  const html = text.innerHTML.trim() && text.innerHTML
  const sharedName = meta('og:title', 'twitter:title')
  // Many sites send the same frame for all their addresses, called like the site.
  const isFrame =
    isSameText(sharedName, facts.siteName ?? '') || isStartOf(meta('og:url'), base, url)
  // A question whether one is a robot has no name to be shared by.
  if (!html && (!sharedName || isFrame)) {
    return undefined
  }
  const lines = [...text.querySelectorAll('p:not(figure p)')]
  const words = readWords(text)
  const wordCount = countWords(words)
  // Code is in English everywhere.
  const prose = html.includes('<pre')
    ? readWords(parseFragment(html.replace(/<pre\b.*?<\/pre>/gs, '\n')))
    : words
  const ofPage = ['lang', 'xml:lang'].map((it) => document.documentElement.getAttribute(it))
  const named = [ownLanguage, ...ofPage]
  // Some programs say that all sites are American.
  const region = meta('og:locale')
  const opening = lines.find((it) => /\p{P}\s*$/u.test(it.textContent!)) ?? lines[0]
  return {
    // Some pages have their letters in pieces, as nobody types them.
    title: shorten(title.normalize() || url, 350),
    author: shorten(author.normalize(), 250),
    siteName: shorten(facts.siteName || new URL(url).hostname.replace(/^www\./, ''), 350),
    summary: shorten(
      tidyLine(
        facts.excerpt === NO_TEXT
          ? opening
            ? readWords(parseFragment(writeInLine(opening.outerHTML)))
            : ''
          : (facts.excerpt ?? ''),
      ),
      2000,
    ),
    imageUrl: (image && parseUrl(image, base)?.href) || '',
    language: findLanguage(prose, ...named) || findLanguage(words, ...named),
    publishedDate: startOfDay(
      preferOwnZone(facts.publishedTime || (published ?? ''), shownDates),
      findLocale(region.startsWith(ofPage[0] ?? '') ? region : ofPage[0]!),
    ),
    html,
    wordCount,
    isCut: isCutForGuests(document, wordCount),
    feedUrl: feedLink ? parseUrl(feedLink, base)?.href : undefined,
  }
}

/** Of the site that the page is on, deeper down. */
function isStartOf(start: string, base: string, url: string): boolean {
  const isStart = ({ pathname, search }: URL) => pathname === '/' && search === ''
  const target = start === '' ? undefined : parseUrl(start, base)
  return target !== undefined && isStart(target) && !isStart(new URL(url))
}

/** As in "see § 12". Else it leads to where it stands. */
const isInSentence = (link: Element): boolean =>
  /[#§¶]/.test(link.textContent!) &&
  !leadsToOwnPlace(link) &&
  [link.previousSibling, link.nextSibling].every((it) => /\S/.test(it?.textContent ?? ''))

/** That is the box around it, or a mark beside it. */
function leadsToOwnPlace(link: Element): boolean {
  const places = [link.closest('[id]'), ...link.parentElement!.children]
  return places.some((it) => it?.id && [it.id, decode(it.id)].includes(readTarget(link)))
}

/** Often with its words again, for screen readers; or with a sign only, and the heading's place is the link's own. */
const leadsToHeadingBefore = (link: Element): boolean =>
  link.previousElementSibling?.matches(HEADINGS) === true &&
  (readTarget(link) === link.previousElementSibling.id ||
    (link.matches('[href^="#"]:not(:has(img, video, embed))') && !link.textContent!.trim()))

const readTarget = (link: Element): string => decode(link.getAttribute('href')!.replace(/^.*#/, ''))

/** By the box that stands nearest around most of it. */
function nameLanguage(text: Element): string | null | undefined {
  const half = getLength(text) / 2
  const box = [...text.querySelectorAll('[lang]')].findLast((it) => getLength(it) > half)
  return (box ?? text.closest('[lang]'))?.getAttribute('lang')
}

/** The page has only a script that is told which post to show, and that is its own address. */
function isShownByWidget(document: Document, url: string): boolean {
  const path = new URL(url).pathname.slice(1).toLowerCase()
  return (
    path.includes('/') &&
    [...document.querySelectorAll('body script[src]')].some((script) =>
      [...script.attributes].some(
        ({ name, value }) => name.endsWith('-post') && value.toLowerCase() === path,
      ),
    )
  )
}

/** Or has nothing at all. */
function isOfLinks(text: Element): boolean {
  const { words, linked } = measureText(text).get(text)!
  return words === linked && (words === 0 || !text.querySelector('img, video, embed'))
}

function makeParagraph(document: Document, line: string): Element {
  const paragraph = document.createElement('p')
  paragraph.textContent = line
  return paragraph
}

/** Manuals have a box for each, with an address beside the name. */
function readAuthors(element: Element | undefined): string {
  const names = [...(element?.querySelectorAll('h3[class="author" i]') ?? [])]
    .map((it) => tidyLine(it.textContent!).replace(/^(\S+), (\S+)$/, '$2 $1'))
    .join(', ')
  return names || (element ? readApart(element).replace(/^by, /i, 'by ') : '')
}

/** Only the site's styles part the names of several, or a name and what its owner does. */
function readApart(element: Element): string {
  let line = ''
  const nodes = [...element.childNodes].filter((it) => !/^(script|style)$/i.test(it.nodeName))
  for (const node of nodes) {
    const words = node.nodeType === 1 ? readApart(node as Element) : (node.nodeValue ?? '')
    line += /[\p{L}.]{2}$/u.test(line) && /^\p{Lu}/u.test(words) ? `, ${words}` : words
  }
  return line
}

const areNames = (line: string): boolean =>
  line
    .split(/\s*,\s|\s+(?:&|and|e|et|og|och|und|y)\s+/)
    .every((it) => /^\p{L}\S*(\s+\p{L}\S*){1,3}$|^[\p{sc=Han}\p{sc=Hangul}]{2,5}$/u.test(it))

/** As newspapers write it into the head of each page: "paper.example", or "Paper Publishing". */
const isNameOfSite = (name: string, site: string): boolean =>
  /^[\w-]+(\.[a-z]{2,})+$/i.test(name) ||
  (site !== '' && ` ${name} `.toLowerCase().includes(` ${site} `.toLowerCase()))

const NO_TEXT = '-'

/**
 * What the page says of itself: title, author, day, site. Readability finds it, but empties the page that it reads
 * and gives up on one without text. So it gets a page of these facts alone, with a text that nobody sees.
 */
function readFacts(document: Document) {
  const parts = document.querySelectorAll(
    'head > title, meta, script[type="application/ld+json"], h1, h2',
  )
  const content = [...parts].map((it) => it.outerHTML).join('')
  const { document: page } = parseHTML(
    `<html><head></head><body>${content}<p>${NO_TEXT}</p></body></html>`,
  )
  page.head.append(...page.querySelectorAll('title, meta'))
  removeReadings(page)
  const facts = new Readability(page as unknown as Document).parse()!
  const { author, datePublished } = readData(document)
  return {
    ...facts,
    title: leaveOutMarkup(facts.title ?? ''),
    excerpt: leaveOutMarkup(facts.excerpt ?? ''),
    byline: leaveOutMarkup(facts.byline ?? '') || author,
    publishedTime: facts.publishedTime || datePublished,
  }
}

/** Journals write the names of species so, and others the whole of a summary. A title may also be about "<b>". */
function leaveOutMarkup(text: string): string {
  const plain = text.replace(
    /<(a|b|em|i|p|span|strong|su[bp])\b[^<>]*>([^<]*)<\/\1>/gi,
    (_, name, words) => words + (name.toLowerCase() === 'p' ? ' ' : ''),
  )
  return plain === text ? plain.trim() : leaveOutMarkup(plain)
}

const WRITERS = ['citation_author', 'citation_authors', 'author', 'dc.creator', 'parsely-author']

/** All who wrote a paper, as in "Lee, Ann", but also "Ann Lee, PhD". Some pages name them one by one and together. */
function readScholars(document: Document): string {
  const [single = [], joint = [], ...others] = WRITERS.map((name) =>
    [...document.querySelectorAll(`meta[name="${name}" i]`)]
      .flatMap((it) => (it.getAttribute('content') ?? '').split(';'))
      .map((it) => tidyLine(it).replace(/^([^,]+), (?!.*\p{L}\p{Lu})([^,]+)$/u, '$2 $1'))
      .filter(Boolean),
  )
  const names = joint.length > single.length ? joint : single
  const severalOthers = others.map((it) => uniq(it)).find((it) => it.length > 1) ?? []
  return (names.length > 0 ? names : severalOthers).join(', ')
}

/** Readability knows neither the author of a recipe nor one whose name stands elsewhere in the data. */
function readData(document: Document) {
  const things = readThings(document)
  const texts = things.filter((it) => /Article|Posting|Recipe/.test(String(it?.['@type'])))
  const readText = (data: unknown) =>
    typeof data === 'string'
      ? parseHTML(`<p>${data}</p>`).document.firstElementChild!.textContent!.trim()
      : ''
  const named = things.filter((it) => it?.['@id'] && it.name)
  const readAuthor = (author: Data) => readText(author) || readText(author?.name)
  const findAuthor = (author: Data) =>
    readText(named.find((it) => it?.['@id'] === author?.['@id'])?.name)
  const readAuthors = (read: (author: Data) => string) =>
    texts.map((it) => [it?.author ?? []].flat().map(read).filter(Boolean).join(', ')).find(Boolean)
  return {
    // What stands elsewhere may be what the site calls the account.
    author: readAuthors(readAuthor) ?? readAuthors(findAuthor),
    datePublished: texts.map((it) => readText(it?.datePublished)).find(Boolean),
  }
}

/** Longer than a hint that the page needs scripts. */
const TEXT_LENGTH = 500

/** Where the page has less other text. */
function showTextForNoScripts(document: Document): void {
  const text = [...document.querySelectorAll('body noscript')].find(
    (it) => getLength(it) > TEXT_LENGTH || it.querySelector('h1, article') !== null,
  )
  const unseen = [...document.querySelectorAll('body :is(script, style, noscript)')]
  if (
    text &&
    getLength(document.body) < unseen.reduce((sum, it) => sum + getLength(it), getLength(text))
  ) {
    text.replaceWith(...text.childNodes)
  }
}

/** A headline or a photo may lead to its own page. In old manuals, a note and its mark lead to each other by whole addresses. */
function shortenLinksToPage(document: Document, base: string, url: string): void {
  const address = new URL(url).href
  const isReport =
    LIVE.test(url) || readThings(document).some((it) => LIVE.test(`${it?.['@type']}`))
  for (const link of document.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!
    const target = parseUrl(href, base)
    if (href && target?.href === address && target.pathname !== '/' && isPhoto(link)) {
      link.replaceWith(...link.childNodes)
    } else if (target?.href === address) {
      link.setAttribute('href', '#')
    } else if (target && link.matches('[name]:not([href^="#"])') && isOnPage(target, address)) {
      link.setAttribute('href', target.hash)
    } else if (target && isReport && isOfPost(link) && isBelow(target, address)) {
      // Else it would be a story of its own.
      link.replaceWith(...link.childNodes)
    }
  }
}

const isPhoto = (link: Element): boolean =>
  getLength(link) === 0 && link.querySelector('img') !== null

/** A report that grows all day. */
const LIVE = /\/live(-?(blog|news|report|ticker|updates?))?\/.|LiveBlog/i

const isOfPost = (link: Element): boolean =>
  link.closest('h2, h3') !== null || link.querySelector('h2, h3') !== null

const isBelow = ({ href }: URL, address: string): boolean => {
  const page = address.replace(/\/?([?#].*)?$/, '')
  return href.startsWith(page) && /^\/?[?#]|^\/./.test(href.slice(page.length))
}

const isOnPage = ({ href, hash }: URL, address: string): boolean =>
  hash !== '' && href === new URL(hash, address).href

/** Without what is only said beside the words, such as the small readings above characters. */
const readWords = (element: Element): string => spokenParagraphsOf(element).join('\n').trim()

/** What the page's short addresses start from; it may be a short one itself. */
function findBase(named: string, url: string): string {
  const base = parseUrl(named, url)?.href ?? url
  return /^https?:/.test(base) ? base : url
}
