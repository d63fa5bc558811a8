/*
 * Carries out changes to documents on behalf of the user and tells of them with toasts or a dialog
 * where needed. Many functions give a callback to updateDocument or one of its relatives; the
 * callback mutates the document in place, and the change is recorded under an event name. Where
 * such a call spreads the caller's options, the event name follows them, so they cannot replace
 * it. A callback that throws makes the returned promise reject, and the toast that would come
 * after the awaited update is then not shown.
 */
import { sortBy } from 'lodash-es'
import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import type { NewDocumentFields, UpsertDocumentOptions } from '#/documents/create/createDocument'
import { saveNewDocument, upsertDocument } from '#/documents/create/createDocument'
import { deleteDocumentForUser } from '#/documents/documentActions'
import {
  overrideSummaryInDocData,
  overrideTitleInDocData,
  updateDocumentLocationOfDoc,
} from '#/documents/documentMutators'
import { getLocationLink } from '#/documents/locationLink'
import { updateMetadata } from '#/documents/overrides'
import { updateReadingPosition } from '#/documents/reading/readingProgress'
import { updateSourceSpecificData } from '#/documents/sourceSpecificData'
import { getDocument } from '#/documents/stateGetters'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import { updateDocument, updateDocuments } from '#/documents/updateDocument'
import { makeRandomSortRules } from '#/filters-compiler/selectors'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import {
  Category,
  DocumentLocation,
  type YouTubeEnhancedTranscriptStatus,
} from '#/foundations/documents/documentEnums'
import { isDocumentThatCanHaveHighlights } from '#/foundations/documents/documentPredicates'
import type { Document, DocumentWithTransientData } from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { NOTE_SEPARATOR } from '#/foundations/text/joinVersions'
import { ulid } from '#/foundations/ulid'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'
import type { CollectiveChange } from '#/syncing/steeringEvents'

type UpdateResult = DatabaseUpdateResult<Document | null>

/**
 * Writes the same fields to all the documents found, in one update. Ids without a document are
 * skipped, but if none is found the promise rejects with the message below, which names the event
 * so that the caller can be traced.
 */
export function patchDocuments(
  ids: string[],
  patch: Partial<Document>,
  options: DatabaseUpdateOptions,
): Promise<DatabaseUpdateResult<Document[]>> {
  return database.collections.documents.findByIdsAndIncrementalPatch(ids, patch, {
    errorMessageIfNothingFound: `patchDocuments: no documents found (eventName: ${options.eventName})`,
    ...options,
  })
}

/** Parents go first, in whatever order they are given: a child is linked into its parent as it is stored. */
export async function upsertDocuments(
  docs: Document[],
  options: UpsertDocumentOptions,
): Promise<void> {
  // One id ties together the events of the whole batch. It is written into the caller's object, so
  // a later call with the same object carries the same id.
  options.correlationId ??= ulid()
  const children: Category[] = [Category.Highlight, Category.Note]
  // The index is -1 for anything that is not a child, 0 for a highlight and 1 for a note, which
  // puts documents before highlights and highlights before notes. The sort is stable, so siblings
  // keep the order they were given in.
  for (const doc of sortBy(docs, ({ category }) => children.indexOf(category))) {
    // Stored one after another, since a child needs its parent to be there already; running these
    // in parallel would lose that order.
    await upsertDocument(doc, {}, options)
  }
}

export async function getDocumentWithTransientData(
  id: string | null | undefined,
  state: GlobalState = globalState.getState(),
): Promise<DocumentWithTransientData | null> {
  // A missing id is answered with null without asking the database, and an unknown id ends in null
  // as well.
  const doc = id ? await getDocument(id) : null
  return (
    doc && {
      ...doc,
      transientData: state.transientDocumentsData[doc.id] ?? createInitialTransientDocumentData(),
    }
  )
}

/** To the top of its list. */
export async function bumpDocumentForUser(
  docId: string,
  options: DocumentOperationOptions,
): Promise<UpdateResult> {
  // The fields after the spread win over the caller's options: a bump cannot be undone, and its
  // interaction is recorded as "unknown" whatever was passed in. A missing document rejects here,
  // before the toast.
  const result = await updateDocument(
    docId,
    (doc) => {
      // Lists sorted by this field in descending order show the document first until another one
      // gets a later time.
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

/** Asks first when the document has highlights. */
export async function safeDelete(
  docId: string,
  options: DocumentOperationOptions & { shouldCreateToast?: boolean },
): Promise<void> {
  const doc = await getDocument(docId)
  // A document that is gone, or of a kind that cannot have highlights, is left alone without an
  // error.
  if (!doc || !isDocumentThatCanHaveHighlights(doc)) {
    return
  }
  if (!doc.children?.length) {
    await deleteDocumentForUser(docId, options)
    return
  }
  // On this path nothing is deleted; only the flag for the dialog is set. The promise resolves as
  // it does after a deletion, so a caller cannot tell the two apart by it.
  await updateState(
    (state) => {
      state.isDeleteDocumentDialogOpen = true
    },
    { eventName: 'open-delete-document-dialog', isUndoable: false, userInteraction: null },
  )
}

export const appendToDocumentNote = (
  docId: string,
  notes: string,
  options: DocumentOperationOptions,
): Promise<UpdateResult> =>
  updateDocument(
    docId,
    (doc) => {
      // A note of nothing but white space counts as no note and is replaced. Otherwise "a \n" and
      // " b" are joined as "a", the separator and "b".
      const presentNotes = doc.notes?.trim()
      doc.notes = presentNotes ? `${presentNotes}${NOTE_SEPARATOR}${notes.trim()}` : notes
    },
    { ...options, eventName: 'document-note-updated' },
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
      // Thrown within the callback, so the update is given up and the promise rejects with this
      // error.
      if (!CATEGORIES_WITH_EXTENSION_BAR.includes(doc.category)) {
        throw new Error('Unsupported category')
      }
      doc.isExtensionBarMinimized = isExtensionBarMinimized
    },
    { ...options, eventName: 'extension-bar-minimization-changed' },
  )

/**
 * Saves an address, starts a poll for the latest state and shows a toast that leads to the
 * document. The default toast text is built from newDocumentLocation, which therefore has to stand
 * before it in the parameter list.
 */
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
  // Deliberately not awaited: the toast and the returned id do not depend on the poll and should
  // not be held up by it.
  void background.pollLatestState(20)
  // Without a handler the toast has a link but no button. With one, the handler gets the id of the
  // saved document, known only after the save above.
  createToast({
    content: tooltipContent,
    category: 'success',
    link: `/${newDocumentLocation}/read/${id}`,
    ...(onButtonClick && { buttonText: 'Open', onButtonClick: () => onButtonClick(id) }),
  })
  return id
}

/**
 * Moves up to five documents, picked by a random sort, from one location to the inbox. With seven
 * in the archive, the first call moves five, the second two, and the third rejects because nothing
 * is found.
 */
export async function moveRandomDocsToInbox(
  sourceLocation: DocumentLocation,
  options: DocumentOperationOptions,
): Promise<void> {
  const enabledLocations = fixBadDocumentLocationsValue(
    globalState.getState().persistent.settings.documentLocations,
  )
  // Both ends have to be among the enabled locations. Otherwise the documents could vanish from
  // the user's view, so the call ends without a change, a toast or an error.
  if (
    !enabledLocations.includes(sourceLocation) ||
    !enabledLocations.includes(DocumentLocation.New)
  ) {
    return
  }
  const { userEvent } = await updateDocuments(
    { selector: { triage_status: sourceLocation }, sort: makeRandomSortRules(), limit: 5 },
    (doc) => updateDocumentLocationOfDoc(doc, DocumentLocation.New),
    { ...options, eventName: 'move-random-docs-to-inbox' satisfies CollectiveChange },
  )
  // The toast is shown only for a change with a user interaction. Its Undo refers to the event of
  // this very move, so an earlier move is not taken back with it.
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

export const overrideDocTitle = (
  docId: string,
  title: string,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateMetadata(
    docId,
    (doc) => overrideTitleInDocData(doc, title),
    { ...options, eventName: 'document-title-updated' },
    'Title updated',
  )

export const overrideDocSummary = (
  docId: string,
  summary: string,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateMetadata(
    docId,
    (doc) => overrideSummaryInDocData(doc, summary),
    { ...options, eventName: 'document-summary-updated' },
    'Summary updated',
  )

/**
 * Sets the scroll depth to 0 and clears the exact position, so that neither of them brings the
 * reader back to the old place. The toast offers the way back, which is why the change is
 * undoable.
 */
export const resetReadingProgress = (docId: string): Promise<UpdateResult> =>
  updateReadingPosition(
    docId,
    { scrollDepth: 0, serializedPosition: null },
    {
      eventName: 'document-progress-position-reset',
      force: true,
      showToast: true,
      isUndoable: true,
      userInteraction: 'click',
    },
  )

export async function toggleDocumentFinished(docId: string): Promise<void> {
  await updateDocument(
    docId,
    (doc) => {
      if (doc.category !== Category.EPUB) {
        throw new Error('Document is not an EPUB')
      }
      // Taking finished_at out of the copy is what makes the toggle work: a finished book gets the
      // rest back without it, an unfinished one gets the rest plus the present time. A book with
      // no epub data yet starts from an empty object.
      const { finished_at: finishedAt, ...epub } = doc.source_specific_data?.epub ?? {}
      // The other entries are copied first, so data that does not concern the book's own format is
      // kept.
      doc.source_specific_data = {
        ...doc.source_specific_data,
        epub: finishedAt ? epub : { ...epub, finished_at: Date.now() },
      }
    },
    { userInteraction: 'unknown', eventName: 'document-finished', isUndoable: false },
  )
}

/**
 * Passes on only the status, which is merged into the video entry, so the choice of which
 * transcript to show survives.
 */
export const setVideoEnhancedTranscriptStatus = (
  docId: string,
  status: YouTubeEnhancedTranscriptStatus,
  options: DocumentOperationOptions,
): Promise<void> =>
  updateSourceSpecificData(
    docId,
    'video',
    { enhanced_youtube_transcript_status: status },
    options,
    'video-enhanced-transcript-status-set',
  )
