import { type KnownFeed, rememberFeed } from '../feeds/knownFeeds'
import type { Category, Content, Document } from '../library/documentTypes'
import { type Library, LibraryClosedError } from '../library/library'
import { log } from '../log'
import type { ServerContext } from '../serverContext'
import { runAutomaticPrompts } from '../whisperkind/runAutomaticPrompts'
import { decodeText } from './decodeText'
import { fetchFromWeb } from './fetchFromWeb'
import { importFile } from './importFile'
import { readArticle } from './readArticle'
import { shorten } from './shorten'
import { standInForVideo } from './standInForVideo'
import { textToPage } from './textToPage'

/**
 * Fills in what a saved address stands for. Until that is done the content is "pending", and apps
 * ask for it again.
 *
 * @param givenHtml The page as the app saw it, which may be behind a sign-in of its own.
 */
export async function parseDocument(
  server: ServerContext,
  library: Library,
  documentId: string,
  givenHtml?: string,
): Promise<void> {
  const url = library.document(documentId)?.url
  if (!url) {
    return
  }
  const contentId = String(server.clock.stamp())
  library.change((draft) => {
    const document = draft.document(documentId)!
    document.parsed_doc_id = Number(contentId)
    document.source_specific_data ??= {}
    draft.putContent({ id: contentId, status: 'pending', html: '' })
  })

  // Apps would wait for ever for the pages of a PDF that never came.
  const title = shorten(url, 350)
  let found: Partial<Document> = { title, ...asArticle(url) }
  try {
    found = { title, ...(await readAddress(server, library, url, contentId, givenHtml)) }
  } catch (error) {
    if (error instanceof LibraryClosedError) {
      throw error
    }
    library.change((draft) => draft.putContent({ id: contentId, status: 'fail', html: '' }))
    log.warn('A saved page could not be read', { reason: (error as Error).message })
  }
  library.change((draft) => {
    const document = draft.document(documentId)
    if (document) {
      fillIn(document, found)
    }
  })
  runAutomaticPrompts(server, library, documentId)
}

/** Stores the content and gives the rest. */
export async function readAddress(
  server: ServerContext,
  library: Library,
  url: string,
  contentId: string,
  givenHtml?: string,
): Promise<Partial<Document>> {
  const putContent = (content: Omit<Content, 'id'>) =>
    library.change((draft) => draft.putContent({ id: contentId, ...content }))

  if (categoryOfAddress(url) === 'video') {
    const { document, html } = await standInForVideo(url)
    putContent({ status: 'success', html })
    return document
  }
  const file = givenHtml ? undefined : await fetchFromWeb(url)
  const imported = file && (await importFile(server, library, file.bytes, contentId))
  if (imported) {
    return imported
  }
  if (file && !isText(file.contentType)) {
    throw new Error(`The address holds no page but "${file.contentType}".`)
  }
  const address = file?.url ?? url
  const text = givenHtml ?? decodeText(file!.bytes, file!.charset)
  const isPlain =
    file?.contentType && !/html|xml/.test(file.contentType) && !/^\s*<(!doctype|html)/i.test(text)
  const article = await readArticle(isPlain ? textToPage(text) : text, address)
  if (!article) {
    throw new Error('The page holds no article.')
  }
  putContent({ status: 'success', html: article.html })
  if (article.feedUrl) {
    const feed: Omit<KnownFeed, 'domain'> = {
      url: article.feedUrl,
      name: article.siteName,
      description: '',
      image_url: article.imageUrl,
    }
    rememberFeed(server, library, address, feed)
  }
  return {
    title: article.title,
    author: article.author,
    site_name: article.siteName,
    summary: article.summary,
    image_url: article.imageUrl,
    language: article.language,
    published_date: article.publishedDate,
    word_count: article.wordCount,
    ...asArticle(url),
  }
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
      name === 'category' || (name === 'title' && present === shorten(document.url ?? '', 350))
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
