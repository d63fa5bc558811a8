import { omit } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import type { Document, ReadingPosition } from '../library/documentTypes'
import { isOnTheWeb } from '../library/isOnTheWeb'
import { type Library, LibraryClosedError } from '../library/library'
import { log } from '../log'
import { countWords } from '../saving/countWords'
import type { Article } from '../saving/extractArticle'
import { PassingError } from '../saving/fetchFromWeb'
import { getLetters, isSameText } from '../saving/findHeadline'
import { getKeptShare } from '../saving/getKeptShare'
import { isNotice } from '../saving/isNotice'
import { isInline } from '../saving/measureText'
import { asFound, categoryOfAddress, fetchArticle, fillIn } from '../saving/parseDocument'
import { leadsToFile } from '../saving/partsOfSite'
import { isWorthAnotherTry, readInTurn, readMuchLater } from '../saving/readInTurn'
import { takeText } from '../saving/takeText'
import type { ServerContext } from '../serverContext'
import { toLine } from './feedTexts'
import { holdsMoreOfPost } from './holdsMoreOfPost'
import { listUnseenPosts } from './listUnseenPosts'
import { isPhoto, SIZE } from './missingPictures'
import { borrowTitle, identityOf } from './parseFeedText'
import { readFeed } from './readFeed'

/** But "#ref=rss" only counts who comes from the feed. */
const PLACE = /#(?!\w+=)/
/** In words. Feeds that send no texts send a sentence, the first lines or only a link. */
const LONGEST_TEASER = 100
/** As in "the sea rose […]" and "the sea rose... Read more". */
const CUT_OFF = /(?:…|\.{3}).{0,40}$/
/** A short post may be whole, and its page have only some words of the site beside it. */
const LEAST_MORE = 100
/** Short news of a town or a club have little more than their first sentence. */
const LEAST_MORE_THAN_SENTENCE = 15
const LONGEST_SENTENCE = 30

/** Of the headline's words, in that of the page and in all of its text. */
const SHARE_OF_HEADLINE = 0.5
/** Who found a story says it in their words, of which some stand in it. A page that asks for consent has none. */
const SHARE_OF_OWN_TITLE = 0.3
const SHARE_IN_TEXT = 0.8
const SHARE_OF_TEASER = 0.7
/** Beside the headline. */
const LONGEST_FOOTER = 100
/** Above the first picture of an article, in letters. */
const LONGEST_LEAD = 300

/**
 * Many feeds send only a teaser of each post. Who moves it to the library, or opens it there, wants to read it, also
 * offline, so its page is read then as that of a saved link.
 */
export async function completePosts(
  server: ServerContext,
  library: Library,
  ids: string[],
): Promise<void> {
  const teasers = ids.filter((id) => !library.awaitingArticles.has(id) && findTeaser(library, id))
  if (teasers.length > 0) {
    library.change((draft) => {
      for (const id of teasers) {
        draft.awaitingArticles.set(id, true)
      }
    })
    await readPages(server, library, teasers)
  }
}

/** Those that the end of the last run left waiting. */
export const completeWaitingPosts = (server: ServerContext, library: Library): Promise<void> =>
  readPages(server, library, [...library.awaitingArticles.keys()])

async function readPages(
  server: ServerContext,
  library: Library,
  ids: string[],
  longPauses = server.longPauses,
): Promise<void> {
  const unanswered: string[] = []
  await readInTurn(server, library, ids, async (turn) => {
    const id = turn.documentId
    try {
      await completePost(library, id)
    } catch (error) {
      if (error instanceof LibraryClosedError) {
        throw error
      }
      if (isWorthAnotherTry(server, turn, error)) {
        return error
      }
      log.warn('The page of a post could not be read', { reason: (error as Error).message })
      if (error instanceof PassingError) {
        unanswered.push(id)
      }
    }
    library.change((draft) => {
      draft.awaitingArticles.set(id, false)
    })
    return undefined
  })
  if (unanswered.length > 0) {
    readMuchLater(server, longPauses, (others) => readPages(server, library, unanswered, others))
  }
}

async function completePost(library: Library, id: string): Promise<void> {
  const teaser = findTeaser(library, id)
  const article = teaser && (await fetchArticle(findPage(library.anyDocument(id)!, teaser)))
  if (!article) {
    return
  }
  const { url } = library.anyDocument(id)!
  const holdsTeaser = holds(article, toLine({ value: teaser, type: 'html' }))
  // Some feeds have another post each day under the same address.
  if (!holdsTeaser && library.allDocuments().some((it) => it.url?.startsWith(`${url}#post-`))) {
    return
  }
  const isKnown = isArticleOf(library.anyDocument(id)!, teaser, article)
  const rewritten = isKnown || holdsTeaser ? undefined : await findRewritten(library, id, article)
  // Somebody may have moved it back to the feed meanwhile.
  const post = library.anyDocument(id)!
  if ((isKnown || rewritten) && findTeaser(library, id) === teaser) {
    takeArticle(library, post, teaser, article)
    library.change((draft) => Object.assign(draft.document(id)!, rewritten))
  }
}

/** A paper gives a story another headline and beginning through the day. Its feed has them, too. */
async function findRewritten(
  library: Library,
  id: string,
  article: Article,
): Promise<Pick<Document, 'title'> | undefined> {
  const post = library.anyDocument(id)!
  const feedId = post.source_specific_data?.rss_feed ?? ''
  const { url } = library.state.rssFeeds?.[feedId] ?? {}
  const { posts = [] } = url ? await readFeed(url) : {}
  const latest = posts.find((it) => identityOf(it.url) === identityOf(post.url ?? ''))
  // It may also be another post, which has yet to come.
  const unseen = listUnseenPosts(posts, (key) => library.seenPosts.get(`${feedId} ${key}`))
  if (!latest || unseen.includes(latest)) {
    return undefined
  }
  const { title, html } = latest
  return isArticleOf({ ...post, title }, html, article) ? { title } : undefined
}

function takeArticle(
  library: Library,
  post: Document,
  teaser: string,
  article: Article & { address: string },
): void {
  const { id, url = '' } = post
  const wordsRead = countWords(toLine({ value: teaser, type: 'html' }))
  // Whoever came to the end of a teaser has yet to read the article.
  const shareRead = wordsRead < LONGEST_TEASER ? 0 : wordsRead / article.wordCount
  const isMarked = library.allDocuments().some((it) => it.parent === id && !it.deleted_at)
  takeText(library, id, { ...article, html: joinTexts(post, teaser, article.html, isMarked) })
  library.change((draft) => {
    const document = draft.document(id)!
    Object.assign(document, {
      language: article.language || document.language,
      summary: hasOwnWords(teaser) ? document.summary : article.summary,
      readingPosition: scalePlace(document.readingPosition, shareRead),
      currentScrollPosition: scalePlace(document.currentScrollPosition, shareRead),
    })
    fillIn(document, { author: article.author, image_url: article.imageUrl })
    if (findPage(post, teaser) === url) {
      fillIn(document, omit(asFound(url, article.address), 'category'))
    }
  })
}

const scalePlace = (position: ReadingPosition | null | undefined, share: number) =>
  position && share > 0 ? { ...position, scrollDepth: (position.scrollDepth ?? 0) * share } : null

/** Subreddits send who has found a story, a link to it and one to what is said of it, which is the post's own. */
function findPage({ url = '' }: Document, teaser: string): string {
  const isListed = teaser.includes('[link]') && !hasOwnWords(teaser)
  const links = isListed ? [...parseFragment(teaser).querySelectorAll('a')] : []
  const story = links.find((it) => it.textContent?.trim() === '[link]')
  return story?.getAttribute('href') ?? url
}

/** Nothing where the post is whole, has no page with a text, or went back to the feed. */
function findTeaser(library: Library, id: string): string | undefined {
  const post = library.anyDocument(id)
  if (post?.category !== 'rss' || post.triage_status === 'feed') {
    return undefined
  }
  const html = library.contents.get(String(post.parsed_doc_id))?.value.html ?? ''
  const page = findPage(post, html)
  // Behind a link to a place in a page, such as an answer or a day of changes, is much that isn't the post's.
  if (!isOnTheWeb(page) || PLACE.test(page) || categoryOfAddress(page) !== 'article') {
    return undefined
  }
  const text = toLine({ value: html, type: 'html' })
  // A short note has no title but its own words.
  const isNote = borrowTitle(html) === post.title
  const isTeaser = (countWords(text) < LONGEST_TEASER && !isNote) || CUT_OFF.test(text)
  return html && isTeaser && !/<(?:embed|iframe|video)\b/i.test(html) ? html : undefined
}

/** Lists of links send only "Comments", or who has found the page, and where: "submitted by ... to ...". */
function hasOwnWords(teaser: string): boolean {
  const content = parseFragment(teaser)
  for (const link of content.querySelectorAll('a')) {
    link.remove()
  }
  return countWords(content.textContent ?? '') > 3
}

/** A story that somebody has found elsewhere has a title of theirs. What they link last is the talk about it. */
function isFoundStory(post: Document, teaser: string): boolean {
  const talk = [...parseFragment(teaser).querySelectorAll('a')].at(-1)
  return (
    !hasOwnWords(teaser) &&
    Boolean(talk?.textContent?.trim()) &&
    getPage(talk!) !== withoutQuery(findPage(post, teaser))
  )
}

/** Not a sign-in, or what else a site shows in place of the story. */
function isArticleOf(post: Document, teaser: string, article: Article): boolean {
  const { title = '' } = post
  const text = toLine({ value: article.html, type: 'html' })
  const segments = [...new Intl.Segmenter(undefined, { granularity: 'word' }).segment(title)]
  const words = segments.filter((it) => it.isWordLike).map((it) => it.segment.toLowerCase())
  const telling = words.filter((it) => it.length > 4 || /[^\p{sc=Latin}\d]/u.test(it))
  const headline = telling.length > 0 ? telling : words
  const getShare = (place: string) =>
    headline.filter((it) => place.toLowerCase().includes(it)).length / headline.length
  const start = toLine({ value: teaser, type: 'html' })
  const isNamed =
    (isFoundStory(post, teaser) && getShare(text) >= SHARE_OF_OWN_TITLE) ||
    getShare(article.title) >= SHARE_OF_HEADLINE ||
    getShare(text) >= SHARE_IN_TEXT ||
    holds(article, start)
  const more = article.wordCount - countWords(start)
  const least = getLeastMore(start, article)
  return (
    isNamed &&
    more >= least &&
    (CUT_OFF.test(start) || holdsMoreOfPost(post, start, article, least))
  )
}

const holds = ({ html }: Pick<Article, 'html'>, teaser: string): boolean =>
  getKeptShare(html, teaser) > SHARE_OF_TEASER

function getLeastMore(start: string, article: Article): number {
  if (CUT_OFF.test(start)) {
    return 1
  }
  const isSentence = countWords(start) <= LONGEST_SENTENCE && !article.isCut && !isNotice(article)
  return isSentence ? LEAST_MORE_THAN_SENTENCE : LEAST_MORE
}

/** What only the teaser says or shows stays above the article, and all of it where somebody has marked something. */
function joinTexts(
  { url = '', title = '' }: Document,
  teaser: string,
  article: string,
  isMarked: boolean,
): string {
  const start = parseFragment(teaser)
  if (!isMarked) {
    for (const link of start.querySelectorAll('a')) {
      if (getPage(link) === withoutQuery(url) && !link.querySelector('img')) {
        removeHint(link, start, title)
      }
    }
    removePictures(start, article)
    if (isWithin(start, article)) {
      const pictures = [...start.querySelectorAll('img')]
      return `${pictures.map((it) => `<p>${it.outerHTML}</p>`).join('')}${article}`
    }
  }
  const box = [...start.childNodes].every(isInline) ? 'p' : 'div'
  return `<${box}>${start.innerHTML}</${box}>${article}`
}

/** Feeds add where a reader comes from. */
const withoutQuery = (address: string): string => address.replace(/[?#].*/, '')

const getPage = (link: Element): string => withoutQuery(link.getAttribute('href') ?? '')

const getFile = (picture: Element): string =>
  picture
    .getAttribute('src')!
    .replace(/[?#].*|\.\w+$/g, '')
    .replace(/.*\//, '')
    .replace(SIZE, '')

/** Those that the article has. The first may be the one that it begins with, in another cut. */
function removePictures(teaser: Element, article: string): void {
  const photos = [...parseFragment(article).querySelectorAll('img')].filter(isPhoto)
  const files = photos.map(getFile)
  const lead = toLine({ value: article.split('<img')[0]!, type: 'html' })
  const beginsWithPhoto = photos.length > 0 && lead.length < LONGEST_LEAD
  for (const [index, picture] of [...teaser.querySelectorAll('img')].entries()) {
    if (files.includes(getFile(picture)) || (index === 0 && beginsWithPhoto)) {
      picture.remove()
    }
  }
}

/** Its words, and the files that it leads to, such as the papers of a meeting. */
function isWithin(teaser: Element, article: string): boolean {
  const words = teaser.innerHTML.replace(/<img\b[^>]*>/g, '')
  const pages = [...parseFragment(article).querySelectorAll('a')].map(getPage)
  const files = [...teaser.querySelectorAll('a')].filter(
    (it) => leadsToFile(it) && getLetters(it.textContent),
  )
  return (
    files.every((it) => pages.includes(getPage(it))) &&
    (!getLetters(teaser.textContent) || holds({ html: article }, words))
  )
}

/** "Read more" leads to where the reader is, and so does "The post ... appeared first on ...". */
function removeHint(link: Element, root: Element, title: string): void {
  const box = link.parentElement!
  const isLast = !link.nextSibling?.textContent?.trim()
  const isFooter =
    box !== root &&
    !box.nextElementSibling &&
    box.previousElementSibling !== null &&
    isSameText(link.textContent, title) &&
    box.textContent!.length - title.length < LONGEST_FOOTER
  if (isLast) {
    link.remove()
  }
  // As in "Address: ...".
  if (isFooter || (isLast && box !== root && /^$|:$/.test(box.textContent!.trim()))) {
    box.remove()
  }
}
