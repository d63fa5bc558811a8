import { groupBy, isEqual } from 'lodash-es'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { countWords } from '../saving/countWords'
import { getKeptWords } from '../saving/getKeptShare'
import { shorten } from '../saving/shorten'
import { toLine } from './feedTexts'
import { type FeedPost, identityOf } from './parseFeedText'

/** The least that stays of a text that is only corrected. */
const CORRECTED_SHARE = 0.7

/** As in "More to follow." */
const MOST_WORDS_OF_NOTHING = 3

/** News break with their headline alone. Where a feed sends no text, the link stands in for it. */
function saysNothing(html: string, title = ''): boolean {
  const text = toLine({ value: html, type: 'html' })
  return (
    !/<(?:embed|img|svg|video)\b/i.test(html) &&
    (countWords(text) <= MOST_WORDS_OF_NOTHING || text === title || /^https?:\S+$/.test(text))
  )
}

/**
 * Writers correct and complete what they have sent. Who has opened a post, or done something with it, keeps it as it is,
 * as the sound of a podcast may be playing, and so do those who have several of one address.
 */
export function listCorrected(library: Library, feedId: string, posts: FeedPost[]) {
  const documents = library
    .allDocuments()
    .filter(({ source_specific_data }) => source_specific_data?.rss_feed === feedId)
  const addressOf = ({ url = '' }: Document) => identityOf(url.replace(/#post-.*/, ''))
  const byAddress = groupBy(documents, addressOf)
  const addresses = new Set(posts.map(({ url }) => identityOf(url)))
  // A podcast that moves to another host has new addresses for all.
  const moved = groupBy(
    documents.filter((it) => !addresses.has(addressOf(it))),
    ({ published_date, title }) => `${published_date} ${title}`,
  )
  return posts.flatMap((post) => {
    const [document, other] =
      byAddress[identityOf(post.url)] ?? moved[`${post.day} ${shorten(post.title, 350)}`] ?? []
    const content = library.contents.get(String(document?.parsed_doc_id))?.value
    const isUntouched =
      document &&
      !other &&
      document.triage_status === 'feed' &&
      !document.deleted_at &&
      !document.firstOpenedAt &&
      !document.children?.length
    const isCorrected =
      isUntouched &&
      content &&
      // Feeds that name the last change date a correction later.
      (document.published_date ?? 0) <= post.day &&
      saysAnotherThing(document, content.html, post) &&
      ((saysNothing(content.html, document.title) && !saysNothing(post.html, post.title)) ||
        content.html === post.html ||
        getKeptShareOfPost(post.html, content.html) > CORRECTED_SHARE)
    return isCorrected ? { id: document.id, contentId: content.id, post } : []
  })
}

/** Some posts count their readers, or sign the addresses of their files anew each time: these may be some hours old. */
const RENEWED_EVERY_MS = 6 * 3_600_000

function saysAnotherThing(document: Document, html: string, post: FeedPost): boolean {
  if (document.title !== shorten(post.title, 350) || countMedia(post.html) > countMedia(html)) {
    return true
  }
  if (html === post.html) {
    return false
  }
  const [words, earlier] = [toWords(post.html), toWords(html)]
  const withoutNumbers = (text: string) => text.replace(/\d+/g, '')
  const correctedAt = document.source_specific_data?.reparsed_at ?? 0
  if (withoutNumbers(words) !== withoutNumbers(earlier)) {
    return true
  }
  const isRenewed = words !== earlier || !isEqual(listFiles(post.html), listFiles(html))
  return isRenewed && Date.now() - correctedAt > RENEWED_EVERY_MS
}

/** A podcast may move its sounds, or let their addresses end after a while. */
const listFiles = (html: string) => html.match(/\ssrc="[^"]*"/g)

const countMedia = (html: string): number =>
  html.match(/<(?:audio|iframe|img|video)\b/gi)?.length ?? 0

/** A word that is corrected in it changes one of very few sentences. */
const MOST_WORDS_OF_SHORT_POST = 60

/** Nobody has seen the post: its files may have got other addresses. */
function getKeptShareOfPost(html: string, earlier: string): number {
  if (countMedia(html) < countMedia(earlier)) {
    return 0
  }
  const [words, earlierWords] = [html, earlier].map((it) => toWords(it).split(' '))
  const isShort = Math.max(words!.length, earlierWords!.length) <= MOST_WORDS_OF_SHORT_POST
  const kept = earlierWords!.filter((it) => words!.includes(it))
  return Math.max(getKeptWords(html, earlier), isShort ? kept.length / earlierWords!.length : 0)
}

const toWords = (html: string) => toLine({ value: html, type: 'html' })
