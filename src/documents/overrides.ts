/*
 * Applies a person's corrections to a document and confirms them with a toast. Each exported
 * function hands a mutator to updateDocument and awaits it before creating the toast, so a write
 * that throws leaves no toast behind. overrideDocProps gathers its changes into one mutator for
 * updateMetadata, which makes them one event with one undo. When it begins a document anew, it
 * also emits an app event after the write and another on undo.
 */
import {
  forgetSpokenPlace,
  overrideAuthorInDocData,
  overrideCategoryInDocData,
  overrideCoverImageInDocData,
  overrideGeneratedSummaryInDocData,
  overrideLanguageInDocData,
  overridePublishedDateInDocData,
  overrideSummaryInDocData,
  overrideTitleInDocData,
  updateReadingPositionInDocData,
} from '#/documents/documentMutators'
import { removeTagFromDocObject } from '#/documents/tags/tagRecords'
import {
  type DocumentMutator,
  type DocumentOperationOptions,
  updateDocument,
} from '#/documents/updateDocument'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Category } from '#/foundations/documents/documentEnums'
import { notEmpty } from '#/foundations/documents/documentPredicates'
import type { UserEvent } from '#/foundations/stateTypes'
import { createToast } from '#/store/toasts'

/** What a person corrects of a document. The server's values stay beside the corrections. */

export async function updateMetadata(
  docId: string,
  mutator: DocumentMutator,
  options: DocumentOperationOptions & { eventName: string },
  toastContent: string,
  onUndo?: () => void,
): Promise<void> {
  // The id of the resulting event ties the toast to this write; where no event came back, the
  // toast still appears but carries no id.
  const { userEvent } = await updateDocument(docId, mutator, options)
  createToast({
    content: toastContent,
    category: 'success',
    undoableUserEventId: userEvent?.id,
    onButtonClick: onUndo,
  })
}

export async function overrideLanguage(
  docId: string,
  { language }: { language: string | undefined },
  options: DocumentOperationOptions,
): Promise<UserEvent | undefined> {
  const { userEvent } = await updateDocument(
    docId,
    (doc) => overrideLanguageInDocData(doc, language),
    { ...options, eventName: 'document-language-updated' },
  )
  // No event means no toast here, unlike in updateMetadata, and the caller gets undefined.
  if (userEvent) {
    createToast({
      content: 'Language updated',
      category: 'success',
      undoableUserEventId: userEvent.id,
    })
  }
  return userEvent
}

export interface DocumentPropsChanges {
  title?: string
  author?: string
  language?: string
  category?: Category
  /** An empty summary is a correction too; an empty title is none. */
  generated_summary?: string | null
  summary?: string | null
  coverImageUrl?: string
  publishedDate?: number
  tagsToRemove?: string[]
  /** 100 marks the document read, anything else starts it anew. */
  docProgress?: number
}

/** Where the reader was in a document that has begun anew. */
export interface PlaceBeforeAnew {
  docId: string
  readDepth: number
  /** Of a PDF. */
  pageNumber?: number
}

export async function overrideDocProps(
  docId: string,
  changes: DocumentPropsChanges,
  options: DocumentOperationOptions,
): Promise<void> {
  // 0 has to count as given, so the check is notEmpty and not truthiness: 0 begins anew, 100 does
  // not, and an absent value leaves the position alone.
  const isBegunAnew = notEmpty(changes.docProgress) && changes.docProgress !== 100
  // Filled in by the mutator and handed over only when the toast's button is pressed, so the
  // callback knows the place as it stood before the write.
  const placeBefore: PlaceBeforeAnew = { docId, readDepth: 0 }
  await updateMetadata(
    docId,
    (doc) => {
      // Truthiness passes over an empty string, whereas the summaries below go through notEmpty,
      // which lets one through.
      if (changes.title) {
        overrideTitleInDocData(doc, changes.title)
      }
      if (changes.author) {
        overrideAuthorInDocData(doc, changes.author)
      }
      if (changes.language) {
        overrideLanguageInDocData(doc, changes.language)
      }
      if (changes.category) {
        overrideCategoryInDocData(doc, changes.category)
      }
      if (notEmpty(changes.generated_summary)) {
        overrideGeneratedSummaryInDocData(doc, changes.generated_summary)
      }
      if (notEmpty(changes.summary)) {
        overrideSummaryInDocData(doc, changes.summary)
      }
      if (changes.coverImageUrl) {
        overrideCoverImageInDocData(doc, changes.coverImageUrl)
      }
      if (changes.publishedDate) {
        overridePublishedDateInDocData(doc, changes.publishedDate)
      }
      for (const tagName of changes.tagsToRemove ?? []) {
        removeTagFromDocObject(doc, tagName)
      }
      if (notEmpty(changes.docProgress)) {
        // Both values have to be taken before updateReadingPositionInDocData and the assignment
        // below replace them.
        placeBefore.readDepth = doc.readingPosition?.scrollDepth ?? 0
        placeBefore.pageNumber = doc.currentScrollPosition?.pageNumber
        const position = { scrollDepth: isBegunAnew ? 0 : 1, serializedPosition: null }
        // Forced, because beginning anew takes the position backwards, for example from 0.6 to 0.
        updateReadingPositionInDocData(doc, position, { force: true, allowExperienceGain: false })
        if (isBegunAnew) {
          // Who opened it where they had left it, or listened to, would have read to there again.
          doc.currentScrollPosition = position
          forgetSpokenPlace(doc)
        }
      }
    },
    { ...options, eventName: 'document-metadata-updated' },
    'Metadata updated',
    () => isBegunAnew && appEventEmitter.emit('document-begun-anew-undone', placeBefore),
  )
  // Reached only after the write has succeeded; a mutator that throws rejects the await above.
  if (isBegunAnew) {
    appEventEmitter.emit('document-begun-anew', docId)
  }
}
