import { writeMathInLine } from '../../src/foundations/text/mathInLine'
import { bracketReadings } from '../../src/foundations/text/readings'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { inReadingOrder } from './inReadingOrder'

const LINK = /(?<!!)\[((?:[^[\]]|\[[^[\]]*\])*)\]\(([^()\s]*)\)/g

/** What a person added to a document, as templates are given it. */

export const tagNamesOf = ({ tags = {} }: Document): string[] =>
  Object.values(tags).map(({ name }) => name)

export const highlightsOf = (library: Library, document: Document): Document[] =>
  inReadingOrder(childrenOf(library, document), document).filter(
    ({ category }) => category === 'highlight',
  )

export function describeHighlight(library: Library, highlight: Document) {
  const html = highlight.html ?? ''
  const text = highlight.markdown ?? highlight.content ?? ''
  const isInBook = library.document(highlight.parent ?? '')?.category === 'epub'
  /** Nobody can open the address of a book's note. In the book itself it is only part of one. */
  const leadsIntoFile = (address: string) =>
    address.includes('/ombrel/document_raw_content/') ||
    (isInBook && !html.replaceAll('&amp;', '&').includes(`"${address}"`))
  // Devices that wrote without knowing of each other leave one note each.
  const notes = new Set(childrenOf(library, highlight).map(({ content }) => content))
  return {
    content: bracketReadings(writeMathInLine(text, html), html).replace(
      LINK,
      (link, words: string, address: string) => (leadsIntoFile(address) ? words : link),
    ),
    note: [...notes].join('\n\n---\n\n'),
    tags: tagNamesOf(highlight),
  }
}

const childrenOf = (library: Library, { children = [] }: Document): Document[] =>
  children.flatMap((id) => library.document(id) ?? [])
