/*
 * Makes a large library of invented articles and their texts. Everything follows from a document's
 * index, so repeated calls give equal content without anything being stored.
 */
import type { Document } from '#/foundations/documents/documentTypes'
import { writeLongText } from '../../server/sample-library/longText'

export const LIBRARY_SIZE = 20_000
export const FULL_TEXTS = 2000

/**
 * Has to divide the library's size evenly, or the last documents would be missing: 20,000 / 1,000
 * gives 20 pages.
 */
const PAGE_SIZE = 1000
const LOCATIONS = ['new', 'later', 'archive', 'feed'] as const
const SAVED_AT = 1_700_000_000_000

/**
 * Written once and shared, so document 50 has the summary of document 0.
 */
const summaries = Array.from({ length: 50 }, (_, seed) => writeLongText(1, 120, seed).slice(0, 360))

/** About 1.7 kB as it is stored. */
function makeDocument(index: number): Document {
  // One minute apart, so a higher index means saved later; the last one comes almost 14 days after
  // the first.
  const savedAt = SAVED_AT + index * 60_000
  return {
    id: `01bench${String(index).padStart(19, '0')}`,
    category: 'article',
    triage_status: LOCATIONS[index % LOCATIONS.length]!,
    title: `Letter ${index} from the river`,
    author: `Correspondent ${index % 97}`,
    url: `https://letters.example/${index}`,
    site_name: 'Letters',
    summary: summaries[index % summaries.length]!,
    image_url: `https://letters.example/pictures/${index}.png`,
    language: 'en',
    word_count: 160,
    parsed_doc_id: 1_000_000 + index,
    saved_at: savedAt,
    saved_at_history: [savedAt],
    last_status_update: savedAt,
    children: [],
    tags: index % 3 === 0 ? { history: { name: 'history', created: savedAt, type: 'manual' } } : {},
    source_specific_data: {},
  }
}

/** Pages as the server sends them, new objects each time. */
export const makePages = (): Document[][] =>
  Array.from({ length: LIBRARY_SIZE / PAGE_SIZE }, (_, page) =>
    Array.from({ length: PAGE_SIZE }, (_, offset) => makeDocument(page * PAGE_SIZE + offset)),
  )

/** The word "xylophone" stands in 50 of the texts, "river" in nearly all. */
export const writeText = (index: number): string =>
  writeLongText(1, 600, index) + (index % 400 === 0 ? ' Somewhere a xylophone was played.' : '')
