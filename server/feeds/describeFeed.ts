/*
 * Turns what feedsmith has parsed into one shape, so that the format no longer matters to whoever
 * reads on. The format picks one of three mappers, and each fills the description by going from
 * the preferred field to lesser ones. The small helpers settle what counts as absent: blank texts
 * and names are dropped, so that the next candidate can stand in. Media elements and enclosures
 * are told apart as pictures or files by their type, or by the ending of their address. Nothing is
 * fetched and no address is resolved here, which is why the bases are handed on.
 */
import type { AnyFeed } from 'feedsmith'
import { uniq } from 'lodash-es'
import type { FeedText } from './feedTexts'

/** What a feed says, whichever of the four formats it says it in. Addresses are as written. */
export interface FeedDescription {
  name?: FeedText
  description?: FeedText
  image?: string
  author?: string
  /** What its short addresses start from. */
  base?: string
  language?: string
  entries: Entry[]
}

export interface Entry {
  id?: string
  link?: string
  enclosure?: string
  title?: FeedText
  author?: string
  /** The one to prefer first, as of the dates. */
  contents: FeedText[]
  /**
   * Not yet parsed, in order of preference, with gaps left in: an Atom entry that has just an
   * update gives [undefined, updated, undefined].
   */
  dates: unknown[]
  base?: string
  /**
   * Set for Atom alone, from the content element, whose base may differ from that of its entry.
   */
  contentBase?: string
  language?: string
  /** That come beside the text. */
  pictures: Picture[]
  /** The same, of other kinds. */
  files: AttachedFile[]
  /** Stands for the post in a list. */
  thumbnail?: string
}

export interface Picture {
  url: string
  alt?: string
  /**
   * As the feed states it. Pictures that come as enclosures or attachments have none.
   */
  width?: number
}

export interface AttachedFile {
  url: string
  kind: 'audio' | 'video' | 'document'
}

/**
 * Picks the member of the library's union by its format, so that the field names below are checked
 * against its types.
 */
type FeedOf<Format> = Extract<AnyFeed, { format: Format }>['feed']
type RssFeed = FeedOf<'rss'>
type Link = { href?: string; rel?: string }
type Media = NonNullable<NonNullable<RssFeed['items']>[number]['media']>
/**
 * What media elements and enclosures have in common, so that one set of checks serves both. Within
 * this module it hides the global File.
 */
type File = { url?: string; type?: string; medium?: string }

export function describeFeed({ format, feed }: AnyFeed): FeedDescription {
  if (format === 'atom') {
    return describeAtom(feed)
  }
  // The older RDF has a part of the fields of RSS.
  return format === 'json' ? describeJson(feed) : describeRss(feed as RssFeed)
}

/**
 * A bare string becomes a text without a type, which leaves open whether it is HTML. Blank ones
 * drop out and the order stays: ('', ' ', 'a') gives [{ value: 'a' }].
 */
const listTexts = (...texts: (string | FeedText | undefined)[]): FeedText[] =>
  texts
    .map((text) => (typeof text === 'string' ? { value: text } : (text ?? {})))
    .filter(({ value }) => value?.trim())

/**
 * Needed in place of "??", which would stop at an empty title instead of going on to the next
 * field.
 */
const firstText = (...texts: Parameters<typeof listTexts>): FeedText | undefined =>
  listTexts(...texts)[0]

/**
 * The type keeps a "<b>" or "&amp;" as it is written; without one, the text would be searched for
 * markup.
 */
const plain = (value: string | undefined): FeedText => ({ value, type: 'text' })

/** Nothing when there is none, for the next field to stand in. */
const joinNames = (names: (string | undefined)[] = []): string | undefined =>
  uniq(names.map((it) => it?.trim()).filter(Boolean)).join(', ') || undefined

const namesOf = (people: { name?: string }[] | undefined) => joinNames(people?.map((it) => it.name))

/**
 * A link without "rel" counts as alternate, as Atom has it, and one without an address is passed
 * over.
 */
const linkOf = (links: Link[] | undefined, relation: string) =>
  links?.find(({ rel = 'alternate', href }) => href && rel === relation)?.href

/**
 * The first of medium, type and address that isn't empty decides alone. A file of type "video/mp4"
 * is no picture even at /a.jpg; without medium and type, /a.png?w=3 is one by its ending.
 */
function isPicture<T extends File>(file: T): file is T & { url: string } {
  const { url, medium, type } = file
  return Boolean(url) && /^image|\.(jpe?g|png|gif|webp|avif)(\?|$)/i.test(medium || type || url!)
}

/**
 * Of a group the widest picture is taken, where a missing width counts as 0: of 200, none and 800
 * it is the one of 800. It falls back on the description of its group. Sorting in place is
 * harmless, as filter has made a new array.
 */
function listPictures({ contents = [], groups = [] }: Media = {}, files: File[] = []): Picture[] {
  // A group holds one picture in several sizes.
  const grouped = groups.flatMap(({ contents = [], description }) =>
    contents
      .filter(isPicture)
      .sort((a, b) => (b.width ?? 0) - (a.width ?? 0))
      .slice(0, 1)
      .map((it) => ({ ...it, description: it.description ?? description })),
  )
  // Media elements come first, with their widths and descriptions. A picture that is also an
  // enclosure is listed twice.
  return [
    ...[...contents.filter(isPicture), ...grouped].map(({ url, width, description }) => ({
      url,
      width,
      alt: description?.value,
    })),
    ...files.filter(isPicture).map(({ url }) => ({ url })),
  ]
}

const SOUND = /^audio\/|\.(mp3|m4[ab]|aac|og[ga]|opus|wav|flac)(\?|$)/i
const FILM = /^video\/|\.(mp4|m4v|mov|webm|ogv)(\?|$)/i
/**
 * The type may go on after the match, so that "application/epub+zip" counts too.
 */
const DOCUMENT = /^application\/(pdf|epub)|\.(pdf|epub)(\?|$)/i

function listFiles({ contents = [], groups = [] }: Media = {}, files: File[] = []): AttachedFile[] {
  // The members of a group are versions of one thing, so the first of a known kind stands for it.
  const grouped = groups.flatMap(({ contents = [] }) => contents.filter(kindOf).slice(0, 1))
  return [...files, ...contents, ...grouped].flatMap((file) => {
    const kind = kindOf(file)
    return file.url && kind ? [{ url: file.url, kind }] : []
  })
}

/** What is only called a film, by its "medium", may be the page of one. */
function kindOf({ url = '', type = '' }: File): AttachedFile['kind'] | undefined {
  // The address is asked only if the type names no medium: "application/octet-stream" at /talk.mp3
  // is a sound, "image/jpeg" there is not.
  const isOf = (kind: RegExp) =>
    kind.test(type) || (!/^(audio|video|image)\//i.test(type) && kind.test(url))
  return isOf(SOUND) ? 'audio' : isOf(FILM) ? 'video' : isOf(DOCUMENT) ? 'document' : undefined
}

/**
 * The item's own thumbnail goes before those of its groups, and these before those of its single
 * contents.
 */
const findThumbnail = (media: Media = {}): string | undefined =>
  [media, ...(media.groups ?? []), ...(media.contents ?? [])].find((it) => it.thumbnails?.[0])
    ?.thumbnails?.[0]?.url

function describeAtom(feed: FeedOf<'atom'>): FeedDescription {
  return {
    name: firstText(feed.title, feed.dc?.titles?.[0]),
    description: feed.subtitle,
    image: feed.logo ?? feed.icon,
    author: namesOf(feed.authors),
    base: feed.xml?.base,
    language: feed.xml?.lang ?? feed.dc?.languages?.[0],
    entries: (feed.entries ?? []).map((entry) => {
      const { content, summary, media, dc } = entry
      // Renamed to the fields of RSS enclosures, so that listPictures and listFiles can take them.
      const enclosures = entry.links
        ?.filter(({ rel }) => rel === 'enclosure')
        .map(({ href, type }) => ({ url: href, type }))
      // Atom content may be of any media type. An "image/png" holds no text to show and is left
      // out, while "text", "html", "xhtml" and a missing type pass.
      const isReadable = /text|html/i.test(content?.type ?? 'text')
      return {
        id: entry.id,
        link: linkOf(entry.links, 'alternate') ?? content?.src,
        enclosure: linkOf(entry.links, 'enclosure') ?? linkOf(entry.links, 'related'),
        title: firstText(entry.title, dc?.titles?.[0], media?.title?.value),
        author: namesOf(entry.authors) ?? namesOf(entry.source?.authors) ?? joinNames(dc?.creators),
        contents: listTexts(
          isReadable ? content : undefined,
          summary,
          dc?.descriptions?.[0],
          (media?.groups?.[0] ?? media)?.description?.value,
        ),
        dates: [entry.published, entry.updated, dc?.dates?.[0]],
        base: entry.xml?.base,
        contentBase: content?.xml?.base,
        language: content?.xml?.lang ?? entry.xml?.lang ?? dc?.languages?.[0],
        pictures: listPictures(media, enclosures),
        files: listFiles(media, enclosures),
        thumbnail: findThumbnail(media),
      }
    }),
  }
}

function describeJson(feed: FeedOf<'json'>): FeedDescription {
  return {
    name: plain(feed.title),
    description: plain(feed.description),
    image: feed.icon ?? feed.favicon,
    author: namesOf(feed.authors),
    language: feed.language,
    entries: (feed.items ?? []).map((item) => {
      // Under the name "type", by which isPicture and kindOf ask for it.
      const attachments = item.attachments?.map(({ url, mime_type }) => ({ url, type: mime_type }))
      return {
        id: item.id,
        link: item.url ?? item.external_url ?? fullAddress(item.id),
        enclosure: item.attachments?.[0]?.url,
        title: plain(item.title),
        author: namesOf(item.authors),
        contents: listTexts(
          { value: item.content_html, type: 'html' },
          plain(item.content_text),
          plain(item.summary),
        ),
        dates: [item.date_published, item.date_modified],
        language: item.language,
        pictures: listPictures(undefined, attachments),
        files: listFiles(undefined, attachments),
        thumbnail: item.image ?? item.banner_image,
      }
    }),
  }
}

function describeRss(feed: RssFeed): FeedDescription {
  return {
    name: firstText(feed.title, feed.dc?.titles?.[0]),
    description: firstText(feed.description, feed.dc?.descriptions?.[0], feed.itunes?.summary),
    image: feed.image?.url ?? feed.itunes?.image,
    author: joinNames(feed.dc?.creators) ?? feed.itunes?.author,
    base: feed.xml?.base,
    language: feed.language ?? feed.dc?.languages?.[0] ?? feed.xml?.lang,
    entries: (feed.items ?? []).map((item) => {
      const { atom, dc, dcterms, guid, itunes, media } = item
      // Items of RDF have their id here. The type of RSS items lacks the field, as describeFeed
      // passes RDF off as RSS.
      const about = (item as { rdf?: { about?: string } }).rdf?.about
      return {
        id: guid?.value ?? about ?? atom?.id,
        link:
          item.link ??
          linkOf(atom?.links, 'alternate') ??
          fullAddress(guid?.isPermaLink === false ? undefined : (guid?.value ?? about)),
        enclosure: item.enclosures?.[0]?.url ?? media?.contents?.[0]?.url,
        title: firstText(
          item.title,
          dc?.titles?.[0],
          atom?.title,
          itunes?.title,
          media?.title?.value,
        ),
        author:
          joinNames(dc?.creators) ??
          namesOf(item.authors) ??
          namesOf(atom?.authors) ??
          itunes?.author ??
          item.authors?.[0]?.email,
        contents: listTexts(
          item.content?.encoded,
          atom?.content,
          item.description,
          dc?.descriptions?.[0],
          atom?.summary,
          itunes?.summary,
          itunes?.subtitle,
          (media?.groups?.[0] ?? media)?.description?.value,
        ),
        dates: [
          item.pubDate,
          dc?.dates?.[0],
          atom?.published,
          atom?.updated,
          dcterms?.issued?.[0],
          dcterms?.created?.[0],
          dcterms?.modified?.[0],
        ],
        base: item.xml?.base,
        language: dc?.languages?.[0] ?? item.xml?.lang,
        pictures: listPictures(media, item.enclosures),
        files: listFiles(media, item.enclosures),
        thumbnail: findThumbnail(media),
      }
    }),
  }
}

/** Some feeds name a post's address only as its id. */
const fullAddress = (id: string | undefined) => (/^https?:\/\//i.test(id ?? '') ? id : undefined)
