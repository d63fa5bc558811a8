import type { DatabaseUpdateResult } from '#/database/collection'
import { tellOfFailedWrite } from '#/database/upperRoomCalls'
import { type DeletionResult, deleteDocumentById } from '#/documents/remove/remove'
import { getDocument } from '#/documents/stateGetters'
import { type DocumentOperationOptions, updateDocument } from '#/documents/updateDocument'
import type { Document } from '#/foundations/documents/documentTypes'
import { joinTexts } from '#/foundations/documents/noteTexts'
import { createToast } from '#/store/toasts'
import { DOCUMENT_DELETED_EVENT_NAME } from '#/syncing/steeringEvents'

type UpdateResult = DatabaseUpdateResult<Document | null>

/** Seen and unseen: a document is seen once it has `firstOpenedAt`. Missing documents are left alone. */

export function markOpened(doc: Document, now: number): void {
  if (!doc.firstOpenedAt) {
    doc.firstOpenedAt = now
    doc.lastSeenStatusUpdateAt = now
  }
  doc.lastOpenedAt = now
}

export function markUnopened(doc: Document, now: number): void {
  if (doc.firstOpenedAt) {
    delete doc.firstOpenedAt
    doc.lastSeenStatusUpdateAt = now
  }
  delete doc.lastOpenedAt
}

async function updateIfPresent(
  docId: string,
  mutator: (doc: Document) => void,
  options: { eventName: string; isUndoable: boolean },
): Promise<void> {
  if (await getDocument(docId)) {
    await updateDocument(docId, mutator, { ...options, userInteraction: 'unknown' })
  }
}

export const markDocumentAsFirstOpened = (docId: string): Promise<void> =>
  updateIfPresent(
    docId,
    (doc) => {
      delete doc.firstOpenedAt
      markOpened(doc, Date.now())
    },
    { eventName: 'document-opened-first-time', isUndoable: false },
  )

export const markDocumentAsOpened = (docId: string, isUndoable = false): Promise<void> =>
  updateIfPresent(docId, (doc) => markOpened(doc, Date.now()), {
    eventName: 'document-opened',
    isUndoable,
  })

export const markDocumentAsUnopened = (docId: string, isUndoable = false): Promise<void> =>
  updateIfPresent(docId, (doc) => markUnopened(doc, Date.now()), {
    eventName: 'document-unopened',
    isUndoable,
  })

/** Pressed twice in a hurry, it does once what was offered for the document as it was shown. */
export async function toggleDocumentOpened(
  docId: string,
  isUndoable = false,
  shown?: Pick<Document, 'firstOpenedAt'>,
): Promise<void> {
  const doc = await getDocument(docId)
  if (doc && Boolean(doc.firstOpenedAt) === Boolean((shown ?? doc).firstOpenedAt)) {
    const toggle = doc.firstOpenedAt ? markDocumentAsUnopened : markDocumentAsOpened
    await toggle(docId, isUndoable).catch((error) => {
      // Opening a document marks it in the same way, and there nobody would want to hear of it.
      tellOfFailedWrite(error)
      throw error
    })
  }
}

export async function deleteDocumentForUser(
  docId: string,
  {
    shouldCreateToast = true,
    ...options
  }: DocumentOperationOptions & { shouldCreateToast?: boolean },
): Promise<DeletionResult> {
  const result = await deleteDocumentById(docId, {
    ...options,
    shouldDeleteChildren: true,
    eventName: DOCUMENT_DELETED_EVENT_NAME,
  })
  if (shouldCreateToast && result.userEvent) {
    createToast({
      content: 'Deleted document',
      category: 'success',
      undoableUserEventId: result.userEvent.id,
    })
  }
  return result
}

/** The document's own note. What has been added to `knownNotes` meanwhile stays. */

export const saveDocumentNote = (
  docId: string,
  notes: string,
  options: DocumentOperationOptions,
  knownNotes?: string,
): Promise<UpdateResult> =>
  updateDocument(
    docId,
    (doc) => {
      const before = knownNotes ?? doc.notes
      doc.notes = joinTexts({ before, after: notes, current: doc.notes })
    },
    { ...options, eventName: 'document-note-updated' },
  )

export const setPaginatedModeForDoc = (
  docId: string,
  isPaginatedMode: boolean,
): Promise<UpdateResult> =>
  updateDocument(
    docId,
    (doc) => {
      doc.isPaginatedMode = isPaginatedMode
    },
    {
      eventName: 'update-document-pagination-enabled',
      isUndoable: false,
      userInteraction: 'unknown',
    },
  )
