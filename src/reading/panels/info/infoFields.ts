import type { Document } from '#/foundations/documents/documentTypes'

/** What the right sidebar reads of the open document. */
export const INFO_FIELDS = [
  'id',
  'notes',
  'category',
  'language',
  'url',
  'author',
  'title',
  'source_specific_data',
  'saved_at',
  'word_count',
  'published_date',
  'listening_time_seconds',
  'summary',
  'generated_summary',
  'overrides',
] as const

export type InfoDocument = Pick<Document, (typeof INFO_FIELDS)[number]>
