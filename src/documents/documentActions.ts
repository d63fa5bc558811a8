import type { DatabaseUpdateResult } from '#/database/collection'
import { tellOfFailedWrite } from '#/database/upperRoomCalls'
import { type NewDocumentFields, saveNewDocument } from '#/documents/create/createDocument'
import { updateDocumentLocationOfDoc } from '#/documents/documentMutators'
import { getLocationLink } from '#/documents/locationLink'
import { type DeletionResult, deleteDocumentById } from '#/documents/remove/remove'
import { getDocument } from '#/documents/stateGetters'
import {
  type DocumentOperationOptions,
  updateDocument,
  updateDocuments,
} from '#/documents/updateDocument'
import { makeRandomSortRules } from '#/filters-compiler/selectors'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { Category, DocumentLocation } from '#/foundations/documents/documentEnums'
import { isDocumentThatCanHaveHighlights } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { joinTexts, NOTE_SEPARATOR } from '#/foundations/documents/noteTexts'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { DOCUMENT_DELETED_EVENT_NAME } from '#/syncing/foreground/refocusingEvents'
import { background } from '#/syncing/gates/background'

type UpdateResult = DatabaseUpdateResult<Document | null>

/** Seen and unseen: a document is seen once it has `firstOpenedAt`. Missing documents are left alone. */

export function markOpened(doc: Document, now: number): void {
  doc.firstOpenedAt ||= now
  doc.lastOpenedAt = now
  doc.lastSeenStatusUpdateAt = now
}

export function markUnopened(doc: Document, now: number): void {
  delete doc.firstOpenedAt
  delete doc.lastOpenedAt
  doc.lastSeenStatusUpdateAt = now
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
      const now = Date.now()
      doc.firstOpenedAt = now
      markOpened(doc, now)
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

export async function toggleDocumentOpened(docId: string, isUndoable = false): Promise<void> {
  const doc = await getDocument(docId)
  if (doc) {
    const toggle = doc.firstOpenedAt ? markDocumentAsUnopened : markDocumentAsOpened
    await toggle(docId, isUndoable).catch((error) => {
      // Opening a document marks it in the same way, and there nobody would want to hear of it.
      tellOfFailedWrite(error)
      throw error
    })
  }
}

/** To the top of its list. */
export async function bumpDocumentForUser(
  docId: string,
  options: DocumentOperationOptions,
): Promise<UpdateResult> {
  const result = await updateDocument(
    docId,
    (doc) => {
      doc.last_status_update = Date.now()
    },
    {
      ...options,
      eventName: 'document-bumped',
      isUndoable: false,
      userInteraction: 'unknown',
    },
  )
  createToast({ content: 'Bumped document to top', category: 'success' })
  return result
}

type DeleteForUserOptions = DocumentOperationOptions & { shouldCreateToast?: boolean }

export async function deleteDocumentForUser(
  docId: string,
  { shouldCreateToast = true, ...options }: DeleteForUserOptions,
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

/** Asks first when the document has highlights. */
export async function safeDelete(docId: string, options: DeleteForUserOptions): Promise<void> {
  const doc = await getDocument(docId)
  if (!doc || !isDocumentThatCanHaveHighlights(doc)) {
    return
  }
  if (!doc.children?.length) {
    await deleteDocumentForUser(docId, options)
    return
  }
  await updateState(
    (state) => {
      state.isDeleteDocumentDialogOpen = true
    },
    { eventName: 'open-delete-document-dialog', isUndoable: false, userInteraction: null },
  )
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

export const appendToDocumentNote = (
  docId: string,
  notes: string,
  options: DocumentOperationOptions,
): Promise<UpdateResult> =>
  updateDocument(
    docId,
    (doc) => {
      const presentNotes = doc.notes?.trim()
      doc.notes = presentNotes ? `${presentNotes}${NOTE_SEPARATOR}${notes.trim()}` : notes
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

const CATEGORIES_WITH_EXTENSION_BAR: Category[] = [Category.Article, Category.Tweet, Category.Video]

export const setIsExtensionBarMinimizedForDocument = (
  docId: string,
  isExtensionBarMinimized: boolean,
  options: DocumentOperationOptions,
): Promise<UpdateResult> =>
  updateDocument(
    docId,
    (doc) => {
      if (!CATEGORIES_WITH_EXTENSION_BAR.includes(doc.category)) {
        throw new Error('Unsupported category')
      }
      doc.isExtensionBarMinimized = isExtensionBarMinimized
    },
    { ...options, eventName: 'extension-bar-minimization-changed' },
  )

export async function saveLinkToOmbrel({
  url,
  newDocumentLocation,
  source = 'Ombrel add from import URL',
  tooltipContent = `Link saved to ${getUIFriendlyNameForDocumentLocation(newDocumentLocation)}`,
  onButtonClick,
}: Pick<NewDocumentFields, 'url' | 'source'> & {
  /** Named by the toast; the document itself goes where new documents go. */
  newDocumentLocation: DocumentLocation
  tooltipContent?: string
  onButtonClick?: (docId: string) => void
}): Promise<string> {
  const { id } = await saveNewDocument({ source, url }, { userInteraction: 'unknown' })
  void background.pollLatestState(20)
  createToast({
    content: tooltipContent,
    category: 'success',
    link: `/${newDocumentLocation}/read/${id}`,
    ...(onButtonClick && { buttonText: 'Open', onButtonClick: () => onButtonClick(id) }),
  })
  return id
}

export async function moveRandomDocsToInbox(
  sourceLocation: DocumentLocation,
  options: DocumentOperationOptions,
): Promise<void> {
  const enabledLocations = fixBadDocumentLocationsValue(
    globalState.getState().persistent.settings.documentLocations,
  )
  if (
    !enabledLocations.includes(sourceLocation) ||
    !enabledLocations.includes(DocumentLocation.New)
  ) {
    return
  }
  const { userEvent } = await updateDocuments(
    { selector: { triage_status: sourceLocation }, sort: makeRandomSortRules(), limit: 5 },
    (doc) => updateDocumentLocationOfDoc(doc, DocumentLocation.New),
    { ...options, eventName: 'move-random-docs-to-inbox' },
  )
  if (options.userInteraction) {
    createToast({
      content: `Moved random documents to ${DocumentLocation.New}`,
      category: 'success',
      link: getLocationLink(DocumentLocation.New),
      linkTooltipContent: `Go to ${DocumentLocation.New}`,
      undoableUserEventId: userEvent?.id,
    })
  }
}
