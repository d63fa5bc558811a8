import { merge } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { type KnownFeed, rememberFeed } from '../feeds/knownFeeds'
import type { Category, Content, Document } from '../library/documentTypes'
import { type Library, LibraryClosedError } from '../library/library'
import { log } from '../log'
import type { ServerContext } from '../serverContext'
import { runAutomaticPrompts } from '../whisperkind/runAutomaticPrompts'
import { decodeText } from './decodeText'
import type { Article } from './extractArticle'
import { FetchError, type FetchedFile, fetchFromWeb, PassingError } from './fetchFromWeb'
import { getLetters } from './findHeadline'
import { hasFoundPage, isInPlaceOf } from './hasFoundPage'
import { importFile } from './importFile'
import { readArticle } from './readArticle'
import { isWorthAnotherTry, readInTurn, readMuchLater, type Turn } from './readInTurn'
import { IMPORT_SOURCE, savableAddress } from './savedPages'
import { shorten } from './shorten'
import { standInForVideo } from './standInForVideo'
import { textToPage } from './textToPage'

/** What the page says of itself is known all the same. */
class NoTextError extends Error {
  readonly article: Article

  constructor(article: Article) {
    super('The page has a name but no text.')
    this.article = article
  }
}

/** What need not be fetched. */
interface Given {
  /** As the app saw it, which may be behind a sign-in of its own. */
  page?: string
  /** As it has just come. */
  file?: FetchedFile
}

/**
 * Fills in what a saved address stands for. Until that is done the content is "pending", and apps
 * ask for it again.
 */
export const parseDocument = (
  server: ServerContext,
  library: Library,
  documentId: string,
  given?: Given,
): Promise<void> => parseDocuments(server, library, [documentId], given)

export async function parseDocuments(
  server: ServerContext,
  library: Library,
  ids: string[],
  given?: Given,
  longPauses = server.longPauses,
): Promise<void> {
  const unanswered: string[] = []
  await readInTurn(server, library, ids, (turn) =>
    takeTurn(server, library, turn, unanswered, given),
  )
  if (unanswered.length > 0) {
    readMuchLater(server, longPauses, (others) =>
      parseDocuments(server, library, unanswered, given, others),
    )
  }
}

/** Gives the reason to try again later. */
async function takeTurn(
  server: ServerContext,
  library: Library,
  turn: Turn,
  unanswered: string[],
  given?: Given,
): Promise<PassingError | undefined> {
  const { documentId } = turn
  const document = library.anyDocument(documentId)
  const { url, parsed_doc_id } = document ?? {}
  const present = String(parsed_doc_id)
  // Somebody may have saved the page by hand meanwhile.
  const isElsewhere = turn.contentId !== undefined && turn.contentId !== present
  const isRead = !given && library.contents.get(present)?.value.status === 'success'
  if (isElsewhere || isRead) {
    return undefined
  }
  turn.contentId ??= beginContent(server, library, documentId)
  const { contentId } = turn
  if (!url || !contentId) {
    return undefined
  }

  // Apps would wait for ever for the pages of a PDF that never came.
  const title = shorten(url, 350)
  let found: Partial<Document> = { title, ...asArticle(url) }
  try {
    found = { title, ...(await readAddress(server, library, document!, contentId, given)) }
  } catch (error) {
    if (error instanceof LibraryClosedError) {
      throw error
    }
    if (isWorthAnotherTry(server, turn, error)) {
      return error
    }
    // Somebody may have had it read anew meanwhile.
    if (library.contents.get(contentId)?.value.status !== 'pending') {
      return undefined
    }
    library.change((draft) => draft.putContent({ id: contentId, status: 'fail', html: '' }))
    log.warn('A saved page could not be read', { reason: (error as Error).message })
    if (error instanceof PassingError) {
      unanswered.push(documentId)
    }
    if (error instanceof NoTextError) {
      found = { ...found, ...describe(error.article) }
    }
  }
  library.change((draft) => {
    const document = draft.document(documentId)
    if (document) {
      fillIn(document, found)
    }
  })
  runAutomaticPrompts(server, library, documentId)
  return undefined
}

/** For a page that could not be read by its own link: one that somebody has given away may open it. */
export async function parseByLink(
  server: ServerContext,
  library: Library,
  documentId: string,
  link: string,
): Promise<void> {
  library.change((draft) => {
    const document = draft.document(documentId)
    if (document?.url && document.url !== link) {
      const isUnnamed = document.title === shorten(document.url, 350)
      document.source_specific_data = { ...document.source_specific_data, saved_link: document.url }
      Object.assign(document, { url: link }, isUnnamed && { title: shorten(link, 350) })
    }
  })
  await parseDocument(server, library, documentId)
}

/**
 * Apps that know of a failure ask for the same content again. A deleted document is read like any other: it may come
 * back, and nobody would ask for its text then.
 */
function beginContent(
  server: ServerContext,
  library: Library,
  documentId: string,
): string | undefined {
  const document = library.anyDocument(documentId)
  if (!document?.url) {
    return undefined
  }
  const isRepeated = hasFailed(library, document)
  const contentId = isRepeated ? String(document.parsed_doc_id) : String(server.clock.stamp())
  library.change((draft) => {
    const changed = draft.document(documentId)!
    changed.parsed_doc_id = Number(contentId)
    changed.source_specific_data ??= {}
    if (isRepeated) {
      touchContent(changed)
    }
    draft.putContent({ id: contentId, status: 'pending', html: '' })
  })
  return contentId
}

export const hasFailed = (library: Library, { parsed_doc_id }: Document): boolean =>
  library.contents.get(String(parsed_doc_id))?.value.status === 'fail'

/** Apps fetch the content of a document again when this time changes. */
export function touchContent(document: Document): void {
  document.source_specific_data = { ...document.source_specific_data, reparsed_at: Date.now() }
}

/** As they stand behind a link in a sentence, and are copied along: one of them. */
const SIGN_BEHIND = /([!'),.:;?\]}]|%22|%3E|%C2%BB|%E2%80%9[9D])$/i
const MOST_SIGNS = 3

/** Stores the content and gives the rest. */
export async function readAddress(
  server: ServerContext,
  library: Library,
  document: Document,
  contentId: string,
  given?: Given,
): Promise<Partial<Document>> {
  const { url: link = '', source, title } = document
  const knownTitle = source === IMPORT_SOURCE && title !== link ? title : undefined
  for (let url = link, signsLeft = MOST_SIGNS; ; signsLeft--) {
    try {
      const found = await readPageAt(server, library, url, contentId, { given, knownTitle })
      return url === link
        ? found
        : merge({ url, source_specific_data: { saved_link: link } }, found)
    } catch (error) {
      const isGone = error instanceof FetchError && !(error instanceof PassingError)
      // Some addresses do end in such signs: only the site can tell.
      if (!isGone || signsLeft === 0 || !SIGN_BEHIND.test(url)) {
        throw error
      }
      url = url.replace(SIGN_BEHIND, '')
    }
  }
}

async function readPageAt(
  server: ServerContext,
  library: Library,
  url: string,
  contentId: string,
  { given, knownTitle }: { given?: Given; knownTitle?: string },
): Promise<Partial<Document>> {
  const putContent = (content: Omit<Content, 'id'>) =>
    library.change((draft) => draft.putContent({ id: contentId, ...content }))

  const isVideo = (it: string) => categoryOfAddress(it) === 'video'
  const isFetched = !given && !isVideo(url)
  const file = isFetched ? await fetchFromWeb(url, { languages: library.languages }) : given?.file
  const address = file?.url ?? url
  if (isVideo(address)) {
    const { document, html } = await standInForVideo(address)
    putContent({ status: 'success', html })
    return merge(document, asFound(url, address))
  }
  const imported = file && (await importFile(server, library, file.bytes, contentId))
  if (imported) {
    const { found, isNamedLikeAnother } = imported
    const [, name = ''] = /^(.+)\.(pdf|epub)$/i.exec(file.name) ?? []
    const heading = findHeading(library, contentId)
    const title =
      found.title && isNamedLikeAnother
        ? nameApart(found.title, name, heading)
        : found.title || nameFile(name, heading) || url
    return { ...found, title: shorten(title, 350) }
  }
  const article = await (file ? readPage(file) : findArticle(given?.page ?? '', address))
  const isGone = (title: string) =>
    isInPlaceOf(url, { title: article.title, address }, title) && !holdsTitle(article, title)
  if (knownTitle && isGone(knownTitle)) {
    throw new FetchError('The site leads to another page: this one is gone.')
  }
  putContent({
    status: 'success',
    html: article.html,
    truncated_paywall_article: article.isCut,
  })
  if (article.feedUrl) {
    const feed: Omit<KnownFeed, 'domain'> = {
      url: article.feedUrl,
      name: article.siteName,
      description: '',
      image_url: article.imageUrl,
    }
    rememberFeed(server, library, address, feed)
  }
  const ofPage = {
    ...describe(article),
    language: article.language,
    word_count: article.wordCount,
    ...(article.feedUrl && {
      source_specific_data: { site_feed: { url: article.feedUrl, name: article.siteName } },
    }),
  }
  return merge(ofPage, asFound(url, address))
}

/** As the front page of a blog does that shows whole posts. */
const holdsTitle = ({ title, html }: Article, wanted: string): boolean =>
  getLetters(title + parseFragment(html).textContent).includes(getLetters(wanted))

export const describe = (article: Article): Partial<Document> => ({
  title: article.title,
  author: article.author,
  site_name: article.siteName,
  summary: article.summary,
  image_url: article.imageUrl,
  published_date: article.publishedDate,
})

/** Some archives only number their files. Few words may stand over all that somebody sends, such as "Invoice". */
function nameFile(name: string, heading: string): string {
  if (!heading || hasWord(name) || /^\p{L}+$/u.test(name)) {
    return name
  }
  const isOfPaper = /^\d{4}\.\d{4,5}(v\d+)?$/.test(name)
  return heading.split(' ').length < 4 && !isOfPaper ? `${heading} ${name}`.trim() : heading
}

/** For a file whose title another one has. A single word, such as "Abstract", stands over many, too. */
function nameApart(title: string, name: string, heading: string): string {
  if (hasWord(name)) {
    return name
  }
  return heading.split(' ').length > 3 ? heading : `${title} ${name}`.trim()
}

/** Papers begin with their title, which few name elsewhere in the file. */
function findHeading(library: Library, contentId: string): string {
  const start = library.contents.get(contentId)?.value.html.slice(0, 5000) ?? ''
  const heading = [...parseFragment(start).children].slice(0, 4).find((it) => it.matches('h2'))
  const words = heading?.textContent ?? ''
  return hasWord(words) ? words : ''
}

const hasWord = (text: string): boolean => /\p{L}{3}/u.test(text)

export async function readPage({
  url,
  bytes,
  charset,
  contentType,
}: FetchedFile): Promise<Article> {
  if (!isText(contentType)) {
    throw new Error(`The address holds no page but "${contentType}".`)
  }
  const text = decodeText(bytes, charset)
  const isPlain =
    contentType && !/html|xml/.test(contentType) && !/^\s*<(!doctype|html)/i.test(text)
  return findArticle(isPlain ? textToPage(text) : text, url)
}

async function findArticle(page: string, address: string): Promise<Article> {
  const article = await readArticle(page, address)
  if (!article) {
    throw new Error('The page holds no article.')
  }
  if (!article.html) {
    throw new NoTextError(article)
  }
  return article
}

export async function fetchArticle(
  url: string,
  languages?: string,
): Promise<Article & { address: string }> {
  const file = await fetchFromWeb(url, { languages })
  return { ...(await readPage(file)), address: file.url }
}

/** A link that is shortened, or counted by a newsletter, may end one day. */
export function asFound(url: string, address: string): Partial<Document> {
  const category = categoryOfAddress(address)
  const isFound = category === 'video' || category === 'tweet' || hasFoundPage(url, address)
  return address !== url && isFound && savableAddress(address)
    ? {
        category,
        ...asArticle(address),
        url: address,
        source_specific_data: { saved_link: url },
      }
    : asArticle(url)
}

/** Behind an address that ends in ".pdf" there may be a page that shows the file, or nothing. */
function asArticle(url: string): { category?: Category } {
  return categoryOfAddress(url) === 'pdf' ? { category: 'article' } : {}
}

function isText(contentType: string): boolean {
  return contentType === '' || /^text\/|[/+](?:xml|json)$/.test(contentType)
}

/** What the user or the app already wrote stays. */
export function fillIn(
  document: Document,
  { source_specific_data, ...found }: Partial<Document>,
): void {
  for (const [name, value] of Object.entries(found)) {
    const present = document[name as keyof Document]
    const isGuess =
      name === 'category' ||
      name === 'url' ||
      (name === 'title' && present === shorten(document.url ?? '', 350))
    if (isGuess || present === undefined || present === null || present === '') {
      Object.assign(document, { [name]: value })
    }
  }
  document.source_specific_data = { ...document.source_specific_data, ...source_specific_data }
}

export function categoryOfAddress(url: string): Category {
  const { hostname, pathname } = new URL(url)
  const host = hostname.replace(/^(www|m|mobile)\./, '')
  if (pathname.toLowerCase().endsWith('.pdf')) {
    return 'pdf'
  }
  if ((host === 'twitter.com' || host === 'x.com') && /\/status\/\d+/.test(pathname)) {
    return 'tweet'
  }
  if (host === 'youtu.be' || (host === 'youtube.com' && !/\/(post|channel)\//.test(pathname))) {
    return 'video'
  }
  return 'article'
}
