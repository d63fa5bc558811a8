import { writeMathInLine } from '../../src/foundations/text/mathInLine'
import { bracketReadings } from '../../src/foundations/text/readings'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { inReadingOrder } from './inReadingOrder'

/** A book's notes are addresses in its file, which nobody can open. */
const LINK_INTO_FILE =
  /(?<!!)\[((?:[^[\]]|\[[^[\]]*\])*)\]\([^()\s]*\/ombrel\/document_raw_content\/[^()\s]*\)/g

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
  // Devices that wrote without knowing of each other leave one note each.
  const notes = new Set(childrenOf(library, highlight).map(({ content }) => content))
  return {
    content: bracketReadings(writeMathInLine(text, html), html).replace(LINK_INTO_FILE, '$1'),
    note: [...notes].join('\n\n---\n\n'),
    tags: tagNamesOf(highlight),
  }
}

const childrenOf = (library: Library, { children = [] }: Document): Document[] =>
  children.flatMap((id) => library.document(id) ?? [])
