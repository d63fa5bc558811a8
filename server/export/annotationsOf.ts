/*
 * Turns what a person added to a document into plain values for templates. Highlights are picked
 * from the children and put in order first; each is then described by its Markdown, its joined
 * notes and its tag names. Both steps look children up the same way, which passes over ids that
 * the library has no document for.
 */
import { joinVersions } from '../../src/foundations/text/joinVersions'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { escapeSigns } from './escapeSigns'
import { inReadingOrder } from './inReadingOrder'
import { writeMarkdown } from './writeMarkdown'

/** What a person added to a document, as templates are given it. */

export const tagNamesOf = ({ tags = {} }: Document): string[] =>
  Object.values(tags).map(({ name }) => name)

/**
 * The contents are keyed by text, so the id is made one before the lookup.
 */
export const highlightsOf = (library: Library, document: Document): Document[] =>
  inReadingOrder(
    childrenOf(library, document).filter(({ category }) => category === 'highlight'),
    document,
    library.contents.get(String(document.parsed_doc_id))?.value,
  )

export function describeHighlight(
  library: Library,
  highlight: Document,
  writeSigns?: typeof escapeSigns,
) {
  // Devices that wrote without knowing of each other leave one note each.
  const notes = childrenOf(library, highlight).flatMap(({ content }) => content || [])
  return {
    content: writeMarkdown(highlight, library.document(highlight.parent ?? ''), writeSigns),
    note: joinVersions(notes),
    tags: tagNamesOf(highlight),
  }
}

const childrenOf = (library: Library, { children = [] }: Document): Document[] =>
  children.flatMap((id) => library.document(id) ?? [])
