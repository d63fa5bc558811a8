import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document, DocumentTags } from '#/foundations/documents/documentTypes'
import { shouldIncludeDocumentInSearch } from '#/foundations/documents/shouldIncludeDocumentInSearch'
import { getSummaries } from '#/foundations/documents/summaries'
import { toIndexedText } from '#/search/extractTextContent'

/** A document as callers hand it over: with its content, where they have it. */
export type IndexableDocument = Document & { html_content?: string; text_content?: string }

/** A document as the search table takes it. */
export interface SearchDocument {
  doc_id: string
  parsed_doc_id: string
  url: string | null
  title: string | null
  author: string | null
  summary: string | null
  /** The keys of its tags, with blanks between them. */
  tags: string | null
  notes: string | null
  html_content: string | null
  text_content: string | null
}

/** Only what search covers, each document once, as it was last given. */
export function prepareDocumentsForSearch(documents: IndexableDocument[]): SearchDocument[] {
  const newest = new Map<string, SearchDocument>()
  for (const document of documents.filter(shouldIncludeDocumentInSearch)) {
    newest.delete(document.id)
    newest.set(document.id, transformDocumentForSearch(document))
  }
  return [...newest.values()]
}

export function transformDocumentForSearch(document: IndexableDocument): SearchDocument {
  return {
    doc_id: document.id,
    parsed_doc_id: String(document.parsed_doc_id ?? ''),
    url: toField(document.url),
    title: toIndexedText(getDocumentOverrideOrReal(document, 'title') ?? ''),
    author: toField(getDocumentOverrideOrReal(document, 'author')),
    summary: toField(getSummaries(document).summary),
    tags: toField(encodeTags(document.tags)),
    notes: toField(document.notes),
    html_content: document.html_content ?? null,
    text_content: document.text_content ?? null,
  }
}

const toField = (text: string | null | undefined): string | null =>
  text ? toIndexedText(text) : null

const encodeTags = (tags: DocumentTags | undefined): string => Object.keys(tags ?? {}).join(' ')
