import { uniq, without } from 'lodash-es'
import type { Library } from '../library/library'
import type { Article } from './extractArticle'
import { moveHighlights, moveReader } from './moveHighlights'
import { touchContent } from './parseDocument'

/** For highlights of devices that were offline meanwhile. */
const MOST_EARLIER_TEXTS = 5

/** Gives a document the text that its page has by now. Highlights and the reader stay at their sentences. */
export function takeText(
  library: Library,
  documentId: string,
  { html, wordCount, isCut }: Pick<Article, 'html' | 'wordCount' | 'isCut'>,
): void {
  library.change((draft) => {
    const document = draft.document(documentId)!
    const contentId = String(document.parsed_doc_id)
    const content = library.contents.get(contentId)!.value
    const earlier = without(uniq(draft.readTexts(contentId)), html)
    draft.putContent({ ...content, html, truncated_paywall_article: isCut })
    draft.earlierTexts.set(contentId, earlier.slice(0, MOST_EARLIER_TEXTS))
    document.word_count = wordCount
    touchContent(document)
    if (html !== content.html) {
      const children = library.allDocuments().filter(({ parent }) => parent === documentId)
      moveHighlights(draft, children)
      moveReader(document, content.html, html)
    }
  })
}
