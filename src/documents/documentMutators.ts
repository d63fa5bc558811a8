import { omit } from 'lodash-es'
import { addExperiencePoints } from '#/documents/reading/experience'
import { stopListeningToDocumentSoon } from '#/documents/reading/stopListeningToDocument'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { type Category, DocumentLocation } from '#/foundations/documents/documentEnums'
import {
  isDocumentWithAuthor,
  isDocumentWithLanguage,
  isDocumentWithPublishedDate,
  isDocumentWithSummary,
  isDocumentWithTitle,
} from '#/foundations/documents/documentPredicates'
import type {
  Document,
  DocumentOverrides,
  ReadingPosition,
  TtsPosition,
} from '#/foundations/documents/documentTypes'

/** What document writes do to one record, inside the write. A refusal abandons the whole write. */

export function updateDocumentLocationOfDoc(
  doc: Document,
  location: DocumentLocation,
  shouldUpdateLastStatusUpdate = true,
): void {
  const now = Date.now()
  if (doc.triage_status === DocumentLocation.Feed && location !== DocumentLocation.Feed) {
    doc.saved_from_feed_at = now
  }
  doc.triage_status = location
  if (shouldUpdateLastStatusUpdate) {
    doc.last_status_update = now
  }
  if (location === DocumentLocation.Archive) {
    stopListeningToDocumentSoon(doc.id)
  }
}

function override<K extends keyof DocumentOverrides>(
  doc: Document,
  key: K,
  value: DocumentOverrides[K],
): void {
  doc.overrides = { ...doc.overrides, [key]: value }
}

function assertKind(isOfKind: boolean, kind: string): void {
  if (!isOfKind) {
    throw new Error(`Document is not a ${kind}`)
  }
}

export function overrideTitleInDocData(doc: Document, title: string): void {
  assertKind(isDocumentWithTitle(doc), 'DocumentWithTitle')
  override(doc, 'title', title)
}

export function overrideSummaryInDocData(doc: Document, summary: string): void {
  assertKind(isDocumentWithSummary(doc), 'DocumentWithSummary')
  override(doc, 'summary', summary)
}

/** Without a summary the correction is taken back. */
export function overrideGeneratedSummaryInDocData(doc: Document, summary?: string | null): void {
  assertKind(isDocumentWithSummary(doc), 'DocumentWithSummary')
  if (summary === undefined || summary === null) {
    const { generated_summary: _removed, ...otherOverrides } = doc.overrides ?? {}
    doc.overrides = otherOverrides
  } else {
    override(doc, 'generated_summary', summary)
  }
}

export function overrideCategoryInDocData(doc: Document, category: Category): void {
  override(doc, 'category', category)
}

/** Without a language, the one that the server found shows again. */
export function overrideLanguageInDocData(doc: Document, language: string | undefined): void {
  assertKind(isDocumentWithLanguage(doc), 'DocumentWithLanguage')
  if (language) {
    override(doc, 'language', language)
  } else {
    doc.overrides = omit(doc.overrides, 'language')
  }
}

export function overrideAuthorInDocData(doc: Document, author: string): void {
  assertKind(isDocumentWithAuthor(doc), 'DocumentWithAuthor')
  override(doc, 'author', author)
}

export function overrideCoverImageInDocData(doc: Document, imageUrl: string): void {
  assertKind(isDocumentWithSummary(doc), 'DocumentWithSummary')
  override(doc, 'image_url', imageUrl)
}

export function overridePublishedDateInDocData(doc: Document, publishedDate: number): void {
  assertKind(isDocumentWithPublishedDate(doc), 'DocumentWithPublishedDate')
  override(doc, 'published_date', publishedDate)
}

export interface ReadingPositionUpdateOptions {
  force?: boolean
  allowExperienceGain?: boolean
  correlationId?: string
}

/** The reading position is the furthest one reached: a shallower one is dropped unless forced. */
export function updateReadingPositionInDocData(
  doc: Document,
  position: ReadingPosition,
  { force = false, allowExperienceGain = false, correlationId }: ReadingPositionUpdateOptions = {},
): void {
  if (doc.readingPosition) {
    const isDeeper = (doc.readingPosition.scrollDepth ?? 0) < (position.scrollDepth ?? 0)
    if (!isDeeper && !force) {
      return
    }
    if (isHarrowin() && allowExperienceGain) {
      void addExperiencePoints(position, doc, correlationId)
    }
  }
  doc.readingPosition = position
}

/** Without a chunk and a position both are cleared. */
export function updateTTSPositionInDocData(
  chunkId: string | null | undefined,
  doc: Document,
  ttsPosition: TtsPosition | null | undefined,
): void {
  const { current_chunk_id: _previous, ...otherData } = doc.source_specific_data ?? {}
  doc.source_specific_data = { ...otherData, ...(chunkId && { current_chunk_id: chunkId }) }
  doc.ttsPosition = ttsPosition ?? undefined
}

/** The text would open there, whatever was read since. */
export function forgetSpokenPlace(doc: Document): void {
  if (doc.ttsPosition) {
    updateTTSPositionInDocData(null, doc, null)
  }
}

export function updateEmailOriginalViewStatus(doc: Document, isOriginalEmailView: boolean): void {
  const email = doc.source_specific_data?.email
  if (email) {
    email.originalEmailView = isOriginalEmailView
  }
}
