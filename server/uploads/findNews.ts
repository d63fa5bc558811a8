import { createHash } from 'node:crypto'
import { uniq } from 'lodash-es'
import type { ImportedPage } from './readInstapaperList'

export interface News {
  tags: string[]
  /** Of the notes. */
  passages: string[]
  /** Of all that lists have brought for the page by now. */
  marks: string[]
}

/**
 * A list may come again months later, with more in it. What it has brought before is the reader's own by then, who may
 * have renamed the tags and gone on with the notes.
 */
export function findNews(
  { tags, notes }: Pick<ImportedPage, 'tags' | 'notes'>,
  marks: readonly string[] = [],
): News {
  const passages = listPassages(notes)
  return {
    tags: tags.filter((it) => !marks.includes(markTag(it))),
    passages: passages.filter((it) => !marks.includes(markPassage(it))),
    marks: uniq([...marks, ...tags.map(markTag), ...passages.map(markPassage)]),
  }
}

export const listPassages = (notes: string): string[] =>
  notes
    .split(/\n\s*\n/)
    .map((it) => it.trim())
    .filter((it) => it !== '')

/** People's words aren't kept beyond their documents. */
const markPassage = (passage: string) =>
  createHash('sha256').update(passage).digest('hex').slice(0, 12)
const markTag = (name: string) => markPassage(`#${name.toLowerCase()}`)
