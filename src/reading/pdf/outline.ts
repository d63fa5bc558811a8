/*
 * Flattens the nested outline of a PDF into the app's table of contents, each parent before its
 * children. Levels start at 1 and grow with depth; ids are given after flattening, so they number
 * the entries in their final order.
 */
import type { OutlineEntry } from '#/pdf-frame/messages'
import type { TableOfContentsEntry } from '#/store/state/stateTree'

export function convertPdftronTableOfContentToOurStructure(
  outline: OutlineEntry[],
): TableOfContentsEntry[] {
  const flatten = (entries: OutlineEntry[], level: number): Omit<TableOfContentsEntry, 'id'>[] =>
    entries.flatMap((entry) => [
      { headingDisplay: entry.title, headingLevel: level, page: getFirstPage(entry) },
      ...flatten(entry.children, level + 1),
    ])
  return flatten(outline, 1).map((entry, index) => ({ ...entry, id: `h__${index}` }))
}

/** A heading that only holds others leads to the first of them. */
const getFirstPage = ({ page, children }: OutlineEntry): number | undefined =>
  page ?? children.map(getFirstPage).find(Boolean)
