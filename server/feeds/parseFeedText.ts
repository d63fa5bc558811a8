import { createHash } from 'node:crypto'
import { partition, range } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { changeAddresses } from '../content/changeAddresses'
import { parseFragment } from '../content/contentDom'
import { embedPlayers, linkCharts } from '../content/embedPlayers'
import { keepSizes } from '../content/keepSizes'
import { keepStyles } from '../content/keepStyles'
import { escapeHtml } from '../pages/escapeHtml'
import { applyOwnSheets } from '../saving/applyOwnSheets'
import { breakLines } from '../saving/breakLines'
import { drawFormulasOfPost } from '../saving/drawFormulas'
import { fieldToCode } from '../saving/fieldToCode'
import { flowProse } from '../saving/flowProse'
import { keepCode } from '../saving/keepCode'
import { keepDrawings } from '../saving/keepDrawings'
import { keepFormulas } from '../saving/keepFormulas'
import { keepIcons } from '../saving/keepIcons'
import { keepSmileys } from '../saving/keepSmileys'
import { keepVerse } from '../saving/keepVerse'
import { makeTables } from '../saving/makeTables'
import { nestLists } from '../saving/nestLists'
import { partWords } from '../saving/partWords'
import { raiseNoteMarks } from '../saving/raiseNoteMarks'
import { removeHiddenStart } from '../saving/removeHiddenStart'
import { removeUnseenWords } from '../saving/removeUnseenWords'
import { shorten } from '../saving/shorten'
import { shortenInnerLinks } from '../saving/shortenInnerLinks'
import { showLateParts } from '../saving/showLateParts'
import { isCounter, showLatePictures } from '../saving/showLatePictures'
import { IN_UTC, isDate, startOfDay } from '../saving/startOfDay'
import { tidyLinkCards } from '../saving/tidyLinkCards'
import { takeDaysFromAddresses } from './daysInAddresses'
import { describeFeed, type Entry } from './describeFeed'
import { type FeedText, toHtml, toLine } from './feedTexts'
import { listMissingFiles, writeFile } from './missingFiles'
import { describePhoto, listMissingPictures, writePicture } from './missingPictures'
import { parseUntidyFeed } from './parseUntidyFeed'
import { tidyDate } from './tidyDate'

export interface Feed {
  /** May differ from the address asked for, when that was a site's. */
  url: string
  name: string
  description: string
  imageUrl: string
  /** In the feed's own order. */
  posts: FeedPost[]
}

export interface FeedPost {
  /** No other post of the feed has it. */
  url: string
  /** The mark of the feed's own id, where that tells the post from others. */
  id?: string
  /** The same for those that it had before its corrections, which some sites count in it, as in "…/tides#2". */
  earlierIds: string[]
  title: string
  author: string
  /** As the feed names it. */
  language?: string
  /** For its row, where the text has no picture. */
  thumbnail?: string
  html: string
  /** Ms. */
  published: number
  /** Midnight UTC of the day that the publisher names. */
  day: number
}

/** Apps store no longer addresses. */
const LONGEST_ADDRESS = 1000
const LONGEST_BORROWED_TITLE = 80
const DAY = 86_400_000
/** A post of a mistyped year would stay the newest. Less than a year: whoever mistypes that names today. */
const FURTHEST = 330 * DAY
const DAY_FIRST = /^\s*(\d\d?)[./-](\d\d?)[./-](\d{4})/
const YEAR_FIRST = '$3/$2/$1'
const MARK = /#post-[\da-f]{16}$/

/** What tells an address from others: the mark of the post's id where it has no address of its own. */
export const identityOf = (url: string): string => url.match(MARK)?.[0] ?? url

/** Nothing when the text is no feed. */
export function parseFeedText({ text, url }: { text: string; url: string }): Feed | undefined {
  const parsed = parseUntidyFeed(text)
  if (!parsed) {
    return undefined
  }
  const feed = describeFeed(parsed)
  const base = resolve(feed.base, url) ?? url
  // Some feeds give all their posts one id.
  const hasIds =
    feed.entries.length < 2 ||
    (new Set(feed.entries.map(({ id }) => id)).size > 1 && !haveOnlyPlaces(feed.entries))
  const entries = feed.entries.map((entry) => {
    const entryBase = resolve(entry.base, base) ?? base
    const link = resolve(entry.link, entryBase)
    return { entry, entryBase, link, id: (hasIds && entry.id?.trim()) || undefined }
  })
  // All episodes of a podcast may link to its site.
  const idsByLink = new Map<string | undefined, Set<string>>()
  const linksById = new Map<string | undefined, Set<string | undefined>>()
  for (const { entry, link, id } of entries) {
    idsByLink.set(link, (idsByLink.get(link) ?? new Set()).add(id ?? describe(entry)))
    linksById.set(id, (linksById.get(id) ?? new Set()).add(link))
  }

  // JavaScript takes the first number for the month. Dots part only dates that begin with the day.
  const numbers = isDayFirst(feed.entries.flatMap(({ dates }) => dates.map(String)))
    ? DAY_FIRST
    : /^\s*(\d\d?)\.(\d\d?)\.(\d{4})/
  const putYearFirst = (date: string) => tidyDate(date).replace(numbers, YEAR_FIRST)

  const name = toLine(feed.name) || new URL(url).hostname
  const now = Date.now()
  const posts = new Map<string, FeedPost>()
  const postsInUtc: FeedPost[] = []
  for (const { entry, entryBase, link, id } of entries) {
    const enclosure = resolve(entry.enclosure, entryBase)
    const hasBase = Boolean(feed.base ?? entry.base ?? entry.contentBase)
    const contentBase = resolve(entry.contentBase, entryBase) ?? entryBase
    const ownTitle = toLine(entry.title)
    const text = findShown(entry.contents, (it) =>
      prepareForApps(toHtml(it), hasBase ? contentBase : (link ?? url), ownTitle),
    )
    const complete = <T extends { url: string }>(file: T): T => ({
      ...file,
      url: resolve(file.url, entryBase) ?? '',
    })
    const pictures = listMissingPictures(text, entry.pictures.map(complete))
    const [documents, players] = partition(
      listMissingFiles(text, entry.files.map(complete)),
      ({ kind }) => kind === 'document',
    )
    const drawn = [...pictures.map(writePicture), ...players.map(writeFile)].join('')
    // A short note has no title, and its pictures stand below it.
    const whole = (ownTitle ? drawn + text : text + drawn) + documents.map(writeFile).join('')
    const html = isEmptyInApps(whole) ? '' : whole
    const title =
      ownTitle ||
      borrowTitle(text) ||
      shorten(describePhoto(html), LONGEST_BORROWED_TITLE) ||
      (html && name)
    const address =
      link && idsByLink.get(link)!.size === 1
        ? link.slice(0, LONGEST_ADDRESS)
        : markAddress(link ?? enclosure ?? url, markOf(id ?? describe(entry)))
    if ((title || html || link || enclosure) && !posts.has(identityOf(address))) {
      const date = entry.dates
        .map(String)
        .map(putYearFirst)
        .find((it) => {
          const time = parseDate(it)
          // Programs also write the first second of 1970 for "no date".
          return time && isDate(it, time) && time < now + FURTHEST
        })
      const published = date === undefined ? now : parseDate(date)
      const post = {
        url: address,
        id: id && linksById.get(id)!.size === 1 ? markOf(id) : undefined,
        earlierIds: listEarlierIds(id).map(markOf),
        title: title || address,
        author: toLine({ value: entry.author ?? feed.author }),
        language: entry.language || feed.language,
        thumbnail: resolve(entry.thumbnail, entryBase),
        html:
          linkNotes(html, link) ||
          writeLink(link ?? enclosure) ||
          toHtml({ value: title, type: 'text' }),
        published,
        day: startOfDay(date ?? '') ?? Math.floor(published / DAY) * DAY,
      }
      posts.set(identityOf(address), post)
      if (date && IN_UTC.test(date)) {
        postsInUtc.push(post)
      }
    }
  }
  takeDaysFromAddresses(postsInUtc)
  return {
    url,
    name,
    description: toLine(feed.description),
    imageUrl: resolve(feed.image, base) ?? '',
    posts: [...posts.values()],
  }
}

function resolve(address: string | undefined, base: string): string | undefined {
  const target = address ? parseUrl(address.replace(/^www\./, '//www.'), base) : undefined
  return target && ['http:', 'https:'].includes(target.protocol) ? target.href : undefined
}

/** Ids as "top-1", "top-2" and "top-3", under which other stories stand tomorrow. Their links tell them apart. */
function haveOnlyPlaces(entries: Entry[]): boolean {
  const [, stem, first] = /^(.*?)([01])$/.exec(entries[0]!.id?.trim() ?? '') ?? []
  const links = new Set(entries.map(({ link }) => link).filter(Boolean))
  return (
    entries.length > 2 &&
    links.size === entries.length &&
    entries.every(({ id }, index) => id?.trim() === `${stem}${Number(first) + index}`)
  )
}

const describe = ({ title, contents, enclosure }: Entry): string =>
  JSON.stringify([title?.value, enclosure ?? contents[0]?.value])

export const markOf = (id: string): string =>
  `#post-${createHash('sha256').update(id).digest('hex').slice(0, 16)}`

/** A longer number is a day, or an hour. */
function listEarlierIds(id = ''): string[] {
  const [, stem, version = 0] = /^(.+#)(\d\d?)$/.exec(id) ?? []
  return range(Number(version)).map((number) => `${stem}${number}`)
}

/** Makes an address that several posts have one's own. */
export const markAddress = (address: string, mark: string): string =>
  address.replace(/#.*/, '').slice(0, LONGEST_ADDRESS - mark.length) + mark

/** A short note has no title but its first words. */
export const borrowTitle = (html: string): string =>
  shorten(toLine({ value: html, type: 'html' }), LONGEST_BORROWED_TITLE)

/** Pictures, or words after a tag. Nearly every post has them near its beginning, and need not be read whole. */
const SHOWN = /<(img|image|video|embed|svg|math)[\s/>]|<(?!script|style)[^<>]*>\s*[^\s<&]/i

/** Apps show neither frames nor objects. */
const isEmptyInApps = (html: string): boolean =>
  !SHOWN.test(html) && !toLine({ value: html, type: 'html' })

/** Some programs send an empty line, or a picture that counts readers, before the text. */
function findShown(contents: FeedText[], prepare: (content: FeedText) => string): string {
  for (const content of contents) {
    const html = prepare(content)
    if (!isEmptyInApps(html)) {
      return html
    }
  }
  return ''
}

/** Apps take a post without any text for a failure. */
const writeLink = (address: string | undefined) =>
  address && `<p><a href="${escapeHtml(address)}">${escapeHtml(address)}</a></p>`

/** From the 1st to the 12th nothing may tell but that the other way round, the newest post is of a month to come. */
function isDayFirst(dates: string[]): boolean {
  const isAhead = (date: string) => parseDate(date) > Date.now() + DAY
  return (
    dates.some((it) => /^\s*(1[3-9]|[23]\d)[/-]\d\d?[/-]\d{4}/.test(it)) ||
    (!dates.some((it) => /^\s*\d\d?[/-](1[3-9]|[23]\d)[/-]\d{4}/.test(it)) &&
      dates.some((it) => isAhead(it) && !isAhead(it.replace(DAY_FIRST, YEAR_FIRST))))
  )
}

/** The day is still right where the name of the time zone is unknown. */
const parseDate = (text: string): number =>
  Date.parse(text) || Date.parse(text.replace(/\s[A-Z]{1,5}$/, ''))

/** Apps show a post far from its site, where short addresses lead nowhere, and without frames. */
function prepareForApps(html: string, base: string, headline: string): string {
  if (!/<[^<>]*=|<(b|span|strong|title|textarea)\b|\\[a-z(]/i.test(html)) {
    return html
  }
  const complete = (address: string) =>
    address.startsWith('#') || parseUrl(address)
      ? address
      : (parseUrl(address, base)?.href ?? address)
  const content = parseFragment(html)
  const written = content.innerHTML
  removeUnseenWords(content)
  raiseNoteMarks(content)
  applyOwnSheets(content)
  keepStyles(content)
  keepSizes(content)
  embedPlayers(content)
  keepFormulas(content)
  showLateParts(content)
  tidyLinkCards(content)
  drawFormulasOfPost(content)
  linkCharts(content)
  if (/\sdata-(lazy-src|original|src)|emoji|smiley/i.test(html)) {
    keepSmileys(content)
    showLatePictures(content)
  }
  flowProse(content)
  keepCode(content)
  keepVerse(content)
  makeTables(content)
  nestLists(content)
  breakLines(content)
  partWords(content)
  keepIcons(content)
  keepDrawings(content)
  for (const picture of [...content.querySelectorAll('img')].filter(isCounter)) {
    picture.remove()
  }
  removeHiddenStart(content)
  for (const field of content.querySelectorAll('textarea:not(form *)')) {
    fieldToCode(field)
  }
  const words = findLastJoke(content, headline)
  if (words) {
    const line = content.ownerDocument.createElement('p')
    line.textContent = words
    content.append(line)
  }
  for (const element of content.querySelectorAll('*')) {
    for (const attribute of element.attributes) {
      const { name, value } = attribute
      if (/^(src|srcset|href)$/i.test(name)) {
        attribute.value = changeAddresses(name, value, complete)
      }
    }
  }
  const changed = content.innerHTML
  return changed === written ? html : changed
}

/** Some blogs write whole addresses, also to the notes of the same post. */
function linkNotes(html: string, address = ''): string {
  if (!address || !html.includes(`${address.replace(/#.*/, '')}#`)) {
    return html
  }
  const content = parseFragment(html)
  shortenInnerLinks(content, address)
  return content.innerHTML
}

/** Comics have it in the title of their picture, which browsers show under the mouse; other titles are names of files. */
function findLastJoke(content: Element, headline: string): string | undefined {
  const [picture, ...others] = content.querySelectorAll('img')
  const title = picture?.getAttribute('title')?.trim() ?? ''
  const isSentence = /\S\s+\S+\s+\S/.test(title) && title !== headline
  return isSentence && others.length === 0 && !content.textContent!.trim() ? title : undefined
}
