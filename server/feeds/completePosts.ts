import { parseFragment } from '../content/contentDom'
import type { Document } from '../library/documentTypes'
import { isOnTheWeb } from '../library/isOnTheWeb'
import type { Library } from '../library/library'
import { countWords } from '../saving/countWords'
import type { Article } from '../saving/extractArticle'
import { getLetters, isSameText } from '../saving/findHeadline'
import { getKeptShare } from '../saving/getKeptShare'
import { isInline } from '../saving/measureText'
import { categoryOfAddress, fillIn, readAgain, takeText } from '../saving/parseDocument'
import { toLine } from './feedTexts'
import { isPhoto } from './missingPictures'
import { borrowTitle } from './parseFeedText'

/** In words. Feeds that send no texts send a sentence, the first lines or only a link. */
const LONGEST_TEASER = 100
/** As in "the sea rose […]" and "the sea rose... Read more". */
const CUT_OFF = /(?:…|\.{3}).{0,40}$/
/** A short post may be whole, and its page have only some words of the site beside it. */
const LEAST_MORE = 100

/** Where readers have to pay, a page may show the first lines and what it costs. */
const OFFER =
  /(?<!\p{L})(sign in|log ?in|subscribe|anmelden|einloggen|abonn\p{L}+|connectez|suscr[ií]b\p{L}+|inicia\p{L}* sesión|accedi|abbonat\p{L}+|assine|assinantes?|inloggen|logga in|prenumerera)(?!\p{L})/u
/** In words. */
const LONGEST_OFFER = 300

/** Of the headline's words. */
const SHARE_OF_HEADLINE = 0.5
const SHARE_OF_TEASER = 0.7
/** Beside the headline. */
const LONGEST_FOOTER = 100

/**
 * Many feeds send only a teaser of each post. The rest is on its page, which is asked for where somebody wants to read
 * the post: hundreds of others are never opened.
 */
export async function completePosts(library: Library, ids: string[]): Promise<void> {
  for (const id of ids) {
    const post = library.anyDocument(id)
    const teaser = post && findTeaser(library, post)
    const article = teaser && (await readAgain(post.url!))
    // Whoever opens a post and saves it at once wants it twice.
    if (article && findTeaser(library, post) === teaser && isArticleOf(post, teaser, article)) {
      const passages = library
        .allDocuments()
        .filter(({ parent, deleted_at }) => parent === id && !deleted_at)
        .map(({ content }) => content ?? '')
      takeText(library, id, { ...article, html: joinTexts(post, teaser, article.html, passages) })
      library.change((draft) => {
        const document = draft.document(id)!
        const summary = hasOwnWords(teaser) ? document.summary : article.summary
        Object.assign(document, { summary })
        fillIn(document, { author: article.author, image_url: article.imageUrl })
      })
    }
  }
}

/** Nothing where the post is whole, or has no page with a text. */
function findTeaser(library: Library, post: Document): string | undefined {
  const { category, url = '', parsed_doc_id } = post
  const html = library.contents.get(String(parsed_doc_id))?.value.html
  if (category !== 'rss' || !html || !isOnTheWeb(url) || categoryOfAddress(url) !== 'article') {
    return undefined
  }
  const text = toLine({ value: html, type: 'html' })
  // A short note has no title but its own words.
  const isNote = borrowTitle(html) === post.title
  const isTeaser = (countWords(text) < LONGEST_TEASER && !isNote) || CUT_OFF.test(text)
  return isTeaser && !/<(?:embed|iframe|video)\b/i.test(html) ? html : undefined
}

/** Lists of links send only "Comments", or who has found the page. */
function hasOwnWords(teaser: string): boolean {
  const content = parseFragment(teaser)
  for (const link of content.querySelectorAll('a')) {
    link.remove()
  }
  return countWords(content.textContent ?? '') > 2
}

/** Not a sign-in, or what else a site shows in place of the story. */
function isArticleOf({ title = '' }: Document, teaser: string, article: Article): boolean {
  const text = `${article.title} ${toLine({ value: article.html, type: 'html' })}`.toLowerCase()
  const segments = [...new Intl.Segmenter(undefined, { granularity: 'word' }).segment(title)]
  const words = segments.filter((it) => it.isWordLike).map((it) => it.segment.toLowerCase())
  const telling = words.filter((it) => it.length > 3 || /[^\p{sc=Latin}\d]/u.test(it))
  const headline = telling.length > 0 ? telling : words
  const found = headline.filter((it) => text.includes(it))
  const more = article.wordCount - countWords(toLine({ value: teaser, type: 'html' }))
  return (
    found.length >= headline.length * SHARE_OF_HEADLINE &&
    more >= LEAST_MORE &&
    (more > LONGEST_OFFER || !OFFER.test(text))
  )
}

/** What only the teaser says stays above the article, as do passages that somebody has highlighted there. */
function joinTexts(
  { url, title = '' }: Document,
  teaser: string,
  article: string,
  passages: string[],
): string {
  const start = parseFragment(teaser)
  const text = parseFragment(article)
  const letters = getLetters(text.textContent)
  if (passages.every((it) => letters.includes(getLetters(it)))) {
    for (const link of start.querySelectorAll('a')) {
      if (link.getAttribute('href') === url && !link.querySelector('img')) {
        removeHint(link, start, title)
      }
    }
    if ([...text.querySelectorAll('img')].some(isPhoto)) {
      for (const picture of start.querySelectorAll('img')) {
        picture.remove()
      }
    }
    const isEmpty = !getLetters(start.textContent) && !start.querySelector('img')
    if (isEmpty || getKeptShare(article, start.innerHTML) > SHARE_OF_TEASER) {
      return article
    }
  }
  const box = [...start.childNodes].every(isInline) ? 'p' : 'div'
  return `<${box}>${start.innerHTML}</${box}>${article}`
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
