/*
 * Answers yes-or-no questions about documents, addresses and DOM nodes without changing them. Most
 * category questions look up `doc.category` in sets built once at load and cut from the
 * first-class set, so a category added there reaches the others unless they exclude it. Paging and
 * reading aloud also consult the address, since an article may sit at a YouTube address. Several
 * predicates are type guards, so callers get a narrowed type along with the answer.
 */
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, FirstClassDocument } from '#/foundations/documents/documentTypes'

/** What a document can do and show, what an address points to, what an element of the page is. */

type Maybe<Key extends keyof Document> = Pick<Document, Key> | null | undefined
/** Also a document that was read in part. */
type WithCategory = Pick<Document, 'category'>

const categories = (...members: Category[]): ReadonlySet<Category> => new Set(members)

const FIRST_CLASS = categories(
  Category.Article,
  Category.Email,
  Category.PDF,
  Category.RSS,
  Category.EPUB,
  Category.Tweet,
  Category.Video,
)
/**
 * Starts from the first-class set, so highlights and notes stay out, and is called while the
 * module loads, so that set must be declared first. `without(Category.Email, Category.EPUB)`
 * leaves article, PDF, RSS, tweet and video.
 */
const without = (...members: Category[]) =>
  categories(...[...FIRST_CLASS].filter((category) => !members.includes(category)))
const WITH_URL = without(Category.EPUB)
const WITH_WORD_COUNT = without(Category.Video)
const WITH_THIRD_PARTY_URL = without(Category.Email, Category.EPUB)

export const isArticle = (doc: WithCategory): boolean => doc.category === Category.Article

export const isFirstClassDocument = <D extends WithCategory>(
  doc: D,
): doc is D & Pick<FirstClassDocument, 'category'> => FIRST_CLASS.has(doc.category)

/**
 * These six names are one and the same function: an edit to `isFirstClassDocument` changes all
 * six, and a rule that should differ for one of them needs a function of its own.
 */
export const isDocumentThatCanHaveHighlights = isFirstClassDocument
export const isDocumentWithAuthor = isFirstClassDocument
export const isDocumentWithLanguage = isFirstClassDocument
export const isDocumentWithPublishedDate = isFirstClassDocument
export const isDocumentWithSummary = isFirstClassDocument
export const isDocumentWithTitle = isFirstClassDocument

export const isDocumentWithUrl = (doc: WithCategory): boolean => WITH_URL.has(doc.category)

/** Has an address that a browser can open: a mail has none, and neither has a post that its feed links to nothing. */
export const isDocumentWithPage = (doc: Maybe<'url'>): doc is { url: string } =>
  /^https?:(?!.*#post-[\da-f]{16}$)/.test(doc?.url ?? '')

export const isDocumentWithWordCount = (doc: WithCategory): boolean =>
  WITH_WORD_COUNT.has(doc.category)

export const isDocumentWithThirdPartyUrl = (doc: WithCategory): boolean =>
  WITH_THIRD_PARTY_URL.has(doc.category)

/**
 * Judges by category alone, so an article without a `url` passes as well. The `!` is there because
 * TypeScript does not narrow `doc` through `Boolean(doc)`.
 */
export const isDocumentThatCanBeShared = (doc: Maybe<'category'>): boolean =>
  Boolean(doc) && WITH_URL.has(doc!.category)

export const notEmpty = <T>(value: T | null | undefined): value is T =>
  value !== null && value !== undefined

export const isChunkedDocument = (
  doc: Pick<Document, 'category' | 'source_specific_data'>,
): boolean => doc.category === Category.EPUB && Boolean(doc.source_specific_data?.epub?.is_chunked)

export const isDocContentProtected = (
  doc: Maybe<'non_distributable' | 'source_specific_data'>,
): boolean => Boolean(doc?.non_distributable || doc?.source_specific_data?.epub?.is_drm_protected)

/**
 * Denies rather than lists, so highlights and notes count as paged too; a missing or empty `url`
 * skips the address check.
 */
export const isDocumentWithPagination = (doc: Pick<Document, 'category' | 'url'>): boolean =>
  !(doc.url && isYouTubeUrl(doc.url)) && doc.category !== Category.Video

/**
 * `notEmpty` has to come first, as the later checks read `doc.category`. A missing `url` becomes
 * an empty text, which matches no YouTube host, so the category then decides.
 */
export const isDocumentWithTTS = <D extends Pick<Document, 'category' | 'url'>>(
  doc: D | null | undefined,
): doc is D & Pick<FirstClassDocument, 'category'> =>
  notEmpty(doc) &&
  isFirstClassDocument(doc) &&
  doc.category !== Category.Video &&
  !isYouTubeUrl(doc.url ?? '')

/** Channels and community posts are pages, not videos. */
export const isYouTubeUrl = (url: string): boolean =>
  (url.includes('youtube.com') || url.includes('youtu.be')) &&
  !url.includes('/post/') &&
  !url.includes('/channel/')

/** Throws for a text that is no absolute URL. */
export const isPDFUrl = (url: string): boolean =>
  new URL(url).pathname.endsWith('.pdf') || url.includes('arxiv.org/pdf/')

type MaybeNode = Node | null | undefined

const ELEMENT_NODE = 1
const TEXT_NODE = 3

export const isHTMLElement = (node: MaybeNode): node is HTMLElement =>
  node?.nodeType === ELEMENT_NODE

export const isTextNode = (node: MaybeNode): node is Text => node?.nodeType === TEXT_NODE

export function isVisibleHTMLElement(node: MaybeNode): node is HTMLElement {
  // Must run before `getComputedStyle`, which throws for null and for nodes that are not elements,
  // such as text.
  if (!isHTMLElement(node)) {
    return false
  }
  const { display, visibility } = getComputedStyle(node)
  return display !== 'none' && visibility !== 'hidden'
}

/** The container of one content chunk. */
export const isChunkContainer = (node: MaybeNode): node is HTMLElement =>
  isHTMLElement(node) && node.classList.contains('qv-chunk-container')

export const isChunkedDocumentContentRoot = (node: MaybeNode): node is HTMLElement =>
  isHTMLElement(node) && node.classList.contains('qv-chunk-containers-root')
