/*
 * Turns an OPML text into a flat list of feeds, subscribes the library to the new ones and files
 * those that the list has in folders. Addresses are looked up before the library is changed,
 * because the change itself runs without waiting. Within it the ids are settled first, as the
 * folders are filled with them. Posts of the new feeds are fetched afterwards, in the background.
 * A text that can't be parsed or yields no feed ends in an `UnreadableFileError` before the
 * change.
 */
import { parseOpml } from 'feedsmith'
import { ulid } from 'ulid'
import { identifyFeed } from '../../src/foundations/text/identifyFeed'
import { fileFeeds } from '../feeds/fileFeeds'
import { refreshFeeds } from '../feeds/importPosts'
import type { Library } from '../library/library'
import { findWebAddress, withoutLogin } from '../saving/fetchFromWeb'
import { UnreadableFileError } from '../saving/UnreadableFileError'
import type { ServerContext } from '../serverContext'

export const UNKNOWN_KIND = 'Ombrel reads PDF, EPUB and OPML files; this is none of them.'

interface Outline {
  xmlUrl?: string
  title?: string
  text?: string
  category?: string
  outlines?: Outline[]
}

/** Feeds already subscribed to keep their names, and are filed as the others are. */
export async function addSubscriptions(
  server: ServerContext,
  library: Library,
  text: string,
): Promise<void> {
  let outlines: Outline[]
  try {
    outlines = (parseOpml(text).body?.outlines ?? []) as Outline[]
  } catch (error) {
    throw new UnreadableFileError(UNKNOWN_KIND, { cause: error })
  }
  const feeds = (await Promise.all(listFeeds(outlines).map(findFeed))).flat()
  if (feeds.length === 0) {
    throw new UnreadableFileError('This file lists no feeds.')
  }
  const added: string[] = []
  library.change((draft) => {
    const subscriptions = draft.member('rssFeeds') ?? {}
    // A feed is also known by its `other_urls`, so a list that names one of these finds the
    // existing subscription and adds none.
    const ids = new Map(
      Object.entries(subscriptions).flatMap(([id, { url, other_urls = [] }]) =>
        [...other_urls, url].map((it) => [identifyFeed(it), id]),
      ),
    )
    for (const { url, name } of feeds) {
      if (!ids.has(identifyFeed(url))) {
        const id = ulid().toLowerCase()
        // Entered at once, for a feed that the list has in two folders: the second time its id is
        // found, and both folders get the same one.
        ids.set(identifyFeed(url), id)
        added.push(id)
        subscriptions[id] = { created: Date.now(), url, name: name || withoutLogin(url) }
      }
    }
    draft.putMember('rssFeeds', subscriptions)
    const nameFolder = nameFolders(feeds)
    const folders = new Map<string, string[]>()
    for (const feed of feeds.filter((it) => it.folders.length > 0)) {
      const name = nameFolder(feed)
      folders.set(name, [...(folders.get(name) ?? []), ids.get(identifyFeed(feed.url))!])
    }
    for (const [name, feedIds] of folders) {
      fileFeeds(draft, name, feedIds)
    }
  })
  void server.jobs.inBackground(() => refreshFeeds(server, library, added))
}

interface ListedFeed {
  url: string
  name: string
  /** The names of the folders around it, the outermost first. */
  folders: string[]
}

function listFeeds(outlines: Outline[], folders: string[] = []): ListedFeed[] {
  // A feed straight in "Feeds" with the category "Sea,Boats" comes out twice, once in the folder
  // "Sea" and once in "Boats".
  return outlines.flatMap(({ xmlUrl: url, text, title = text, category, outlines: inner = [] }) => {
    // A title that only repeats the address counts as none, and a new subscription is then named
    // by its address without the login.
    const name = title && title !== url ? title : ''
    // The app's own list names the folders of a feed there.
    const places =
      category && folders.join() === 'Feeds' ? category.split(',').map((it) => [it]) : [folders]
    return [
      ...(url ? places.map((it) => ({ url, name, folders: it })) : []),
      ...listFeeds(inner, title ? [...folders, title] : folders),
    ]
  })
}

/** The app's folders hold no others. Each is called as the innermost, but where several are, as the way there. */
function nameFolders(feeds: ListedFeed[]): (feed: ListedFeed) => string {
  const getPath = ({ folders }: ListedFeed) => folders.join(' / ')
  // One entry for each path, however many feeds it has, so a name that occurs twice here belongs
  // to two folders. "News / Sea" and "Travel / Sea" keep their paths, while "Work / Boats" becomes
  // "Boats".
  const names = [...new Map(feeds.map((it) => [getPath(it), it.folders.at(-1)])).values()]
  return (feed) => {
    const name = feed.folders.at(-1)!
    return names.filter((it) => it === name).length > 1 ? getPath(feed) : name
  }
}

/** Nothing where the list has no web address. */
const findFeed = (feed: ListedFeed): Promise<ListedFeed[]> =>
  findWebAddress(feed.url).then(
    ({ href }) => [{ ...feed, url: href }],
    () => [],
  )
