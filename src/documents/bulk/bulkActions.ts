/*
 * Turns an operation on a whole query into a bulk run: moving, marking, deleting, switching the
 * email view and removing feeds. Each hands doBulkActionOnDocs the query, a function that changes
 * one batch of ids and, for the most part, the wording of its toasts; the runner drives the
 * batches. Their promises settle when the run has started, so later batches may still be under
 * way. removeFeeds also changes the state and must hold the run before it does so, and
 * safeDeleteDocuments puts its questions before any run.
 */
import type { DatabaseUpdateOptions } from '#/database/collection'
import { database } from '#/database/database'
import { containsAtLeastOneDocumentWithAnnotation } from '#/database/documentLookups'
import {
  type BulkProgress,
  type BulkRun,
  claimBulkRun,
  doBulkActionOnDocs,
  endBulkRun,
} from '#/documents/bulk/bulkRunner'
import { markOpened, markUnopened } from '#/documents/documentActions'
import {
  updateDocumentLocationOfDoc,
  updateEmailOriginalViewStatus,
} from '#/documents/documentMutators'
import { getLocationLink } from '#/documents/locationLink'
import { removeFeedIdFromSidebarFromState } from '#/documents/persistentStateMutators'
import { deleteDocumentsById } from '#/documents/remove/remove'
import {
  type DocumentMutator,
  type DocumentOperationOptions,
  updateDocuments,
} from '#/documents/updateDocument'
import {
  documentHasAnnotationsQuery,
  excludeDocsWithAnnotations,
  mangoSelectorCombinators,
} from '#/filters-compiler/selectors'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentLocation, SortKey, SortOrder } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoQuery, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'
import { getCurrentSortRule } from '#/store/lists/currentSortRule'
import { getListId } from '#/store/lists/sortRules'
import { updateState } from '#/store/state/updateState'
import { createToast, type ToastOptions } from '#/store/toasts'
import { type CollectiveChange, FEED_LEFT_EVENT_NAME } from '#/syncing/steeringEvents'

/** The operations resolve once their run has started. */
interface BulkOperation {
  docQuery: MangoQuery | null | undefined
  options: DocumentOperationOptions
}

const LONGEST_BATCH_MS = 60_000

const undoableToast = (content: string, { eventId }: BulkProgress): ToastOptions => ({
  content,
  category: 'success',
  undoableUserEventId: eventId,
})

/** Documents that somebody deleted meanwhile are no reason to end the run. */
const updateBatch = (mutator: DocumentMutator) => (ids: string[], options: DatabaseUpdateOptions) =>
  updateDocuments(ids, mutator, { ...options, errorMessageIfNothingFound: false })

/** No list shows highlights whose document is gone. */
const deleteBatch = (ids: string[], options: DatabaseUpdateOptions) =>
  deleteDocumentsById(ids, { ...options, shouldDeleteChildren: true })

export async function newMoveAllDocsToNewStatus({
  docQuery,
  newStatus,
  options,
}: BulkOperation & { newStatus: DocumentLocation }): Promise<void> {
  // An unknown location ends the call here, before a run is started or a toast shown.
  if (!Object.values(DocumentLocation).includes(newStatus)) {
    return
  }
  const locationName = getUIFriendlyNameForDocumentLocation(newStatus)
  const listId = getListId({ filterByDocumentLocation: newStatus })
  const { key, order } = getCurrentSortRule({ listId })
  // The first document must end on top. Starting from 1000, three documents get 999, 998 and 997,
  // so the first is the latest; in a list with the oldest on top they get 1001, 1002 and 1003.
  // Lists sorted by something else count down too.
  const step = key === SortKey.LastStatusUpdate && order === SortOrder.Asc ? 1 : -1
  // Stands outside the batch function so that the next batch goes on where the last one stopped,
  // at 996 in the example. Starting anew for each batch would mix the batches in the list.
  let time = Date.now()
  await doBulkActionOnDocs({
    docQuery,
    options: { ...options, eventName: 'move-all-docs-to-new-status' satisfies CollectiveChange },
    applyBulkActionToBatch: (ids, batchOptions) => {
      // They keep their order, whether the list that they come to has the latest on top or below.
      const times = new Map(ids.map((id) => [id, (time += step)]))
      // The times are fixed by the place in ids beforehand, so the order in which the mutator is
      // run doesn't matter. The assignment comes after the move, so that this time stands whatever
      // the move has written.
      const move = (doc: Document) => {
        updateDocumentLocationOfDoc(doc, newStatus)
        doc.last_status_update = times.get(doc.id)!
      }
      return updateBatch(move)(ids, batchOptions)
    },
    createToastOptions: (progress) => ({
      ...undoableToast(
        progress.isFinished
          ? `Moved all to ${locationName}`
          : `Moving ${progress.updatedDocsCount} / ${progress.totalDocsToUpdateCount} documents to ${locationName}...`,
        progress,
      ),
      link: getLocationLink(newStatus),
      linkTooltipContent: `Go to ${locationName}`,
    }),
  })
}

export async function markDocumentsAsOpenOrUnopen({
  docQuery,
  markAsOpen,
  afterFinish,
  options,
}: BulkOperation & {
  markAsOpen: boolean
  afterFinish?: (eventIds: string[]) => void
}): Promise<void> {
  const status = markAsOpen ? 'seen' : 'unseen'
  await doBulkActionOnDocs({
    docQuery,
    options: {
      ...options,
      eventName: `mark-all-docs-as-${status}` satisfies CollectiveChange,
    },
    applyBulkActionToBatch: (ids, batchOptions) => {
      // Taken once per batch, so that its documents share one time.
      const now = Date.now()
      const mark = markAsOpen ? markOpened : markUnopened
      return updateBatch((doc) => mark(doc, now))(ids, batchOptions)
    },
    createToastOptions: (progress) =>
      undoableToast(
        progress.isFinished
          ? `${progress.totalDocsToUpdateCount} Documents marked as ${status}`
          : `Marking ${progress.updatedDocsCount} / ${progress.totalDocsToUpdateCount} documents as ${status}...`,
        progress,
      ),
    afterFinish,
  })
}

export async function deleteAllDocumentsInList({
  docQuery,
  options,
  run,
}: BulkOperation & { run?: BulkRun }): Promise<void> {
  // A caller that has claimed the run already, as removeFeeds has, passes it in, and the deletion
  // goes on under that claim.
  await doBulkActionOnDocs({
    docQuery,
    run,
    options: { ...options, eventName: 'delete-all-documents-in-list' satisfies CollectiveChange },
    onDocumentsCounted: (count) => {
      createToast({
        content: `Deleting ${count} documents in list`,
        category: 'default',
        // Until the first are gone: with many highlights that takes a while, and the list stands untouched.
        duration: count > 0 && options.userInteraction ? LONGEST_BATCH_MS : undefined,
      })
    },
    applyBulkActionToBatch: deleteBatch,
    createToastOptions: (progress) =>
      undoableToast(
        progress.isFinished
          ? `${progress.totalDocsToUpdateCount} Documents deleted`
          : `Deleting ${progress.updatedDocsCount} / ${progress.totalDocsToUpdateCount} documents...`,
        progress,
      ),
  })
}

export async function setOriginalViewStatusOnAllEmailDocs({
  docQuery,
  originalEmailViewStatus,
  options,
}: BulkOperation & { originalEmailViewStatus: boolean }): Promise<void> {
  // No toast options are given, so this operation supplies neither a progress text nor an undo
  // button.
  await doBulkActionOnDocs({
    docQuery,
    options: { ...options, eventName: 'update-email-original-view-status' },
    applyBulkActionToBatch: updateBatch((doc) =>
      updateEmailOriginalViewStatus(doc, originalEmailViewStatus),
    ),
  })
}

const ofFeeds = (feedIds: string[]) => ({ 'source_specific_data.rss_feed': { $in: feedIds } })

/**
 * Ends subscriptions: the feeds' items that were never saved go, those in the library stay. What somebody has
 * highlighted, noted or tagged goes to the Archive. All of it is one undo group. The server does the same to the items
 * that haven't come to this device.
 */
export async function removeFeeds(
  feedIds: string[],
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  // Claimed before the feeds go, or another bulk action could keep their items from being deleted.
  const run = claimBulkRun()
  // Nothing has been changed at this point, so the feeds and their items stay as they are while
  // another run is going.
  if (!run) {
    return
  }
  const removal = await updateState(
    (state) => {
      for (const feedId of feedIds) {
        delete state.persistent.rssFeeds?.[feedId]
        removeFeedIdFromSidebarFromState({ state, feedId })
      }
    },
    { ...options, eventName: 'document-feed-removed' },
  ).catch((error) => {
    // No bulk run takes over the claim when the state can't be updated, so it is given back here;
    // otherwise later bulk actions would be refused.
    endBulkRun(run)
    throw error
  })
  // The id of the state change is put on the run and on both operations below, which makes them
  // one undo group.
  const correlationId = removal.userEvent?.correlationId
  run.correlationId = correlationId

  // The two queries divide the feeds' items between them, so they can run side by side. Items in
  // the feed or without a status go if they have no annotations. Those with another status, and
  // annotated ones of whatever status, are updated instead: a noted feed item falls to the second,
  // a plain one to the first.
  await Promise.all([
    deleteAllDocumentsInList({
      run,
      docQuery: excludeDocsWithAnnotations({
        selector: {
          $or: [
            { 'localOnly.indexFields.triage_status_is_feed': true },
            { 'localOnly.indexFields.triage_status_exists': false },
          ],
          ...ofFeeds(feedIds),
        },
      }),
      options: { userInteraction: 'unknown', correlationId },
    }),
    updateDocuments(
      {
        selector: mangoSelectorCombinators.$and([
          ofFeeds(feedIds),
          mangoSelectorCombinators.$or([
            {
              'localOnly.indexFields.triage_status_is_feed': false,
              'localOnly.indexFields.triage_status_exists': true,
            },
            documentHasAnnotationsQuery,
          ]),
        ]),
      },
      (doc) => {
        // A missing status counts as Feed, so an annotated item without one is archived too. An
        // item in Later keeps its place and merely stops showing in the feed.
        if ((doc.triage_status ?? DocumentLocation.Feed) === DocumentLocation.Feed) {
          updateDocumentLocationOfDoc(doc, DocumentLocation.Archive)
        }
        doc.shows_in_feed = false
      },
      {
        userInteraction: 'unknown',
        correlationId,
        eventName: FEED_LEFT_EVENT_NAME,
        errorMessageIfNothingFound: false,
      },
    ),
  ])
  // Names the event of the state change; through the common correlation id its undo reaches the
  // items as well. The deletion may still be running when this appears.
  createToast({
    content: 'RSS removed from feed',
    category: 'success',
    undoableUserEventId: removal.userEvent?.id,
  })
}

/** Asks first, and once more when annotated documents would go too. */
export async function safeDeleteDocuments(
  docQuery: MangoQuery,
  options: DatabaseUpdateOptions & { eventName: CollectiveChange },
): Promise<void> {
  const deleteDocumentsOfQuery = (query: MangoQuery) =>
    doBulkActionOnDocs({
      docQuery: query,
      options,
      applyBulkActionToBatch: deleteBatch,
      createToastOptions: (progress) =>
        undoableToast(`${progress.totalDocsToUpdateCount} Documents deleted`, progress),
    })

  const deleteUnlessAnnotated = async () => {
    // Looked up after the first "Delete" was pressed. Without annotations the deletion starts at
    // once, with no second question.
    if (!(await containsAtLeastOneDocumentWithAnnotation(docQuery))) {
      await deleteDocumentsOfQuery(docQuery)
      return
    }
    showAlert(
      'Some documents have annotations',
      'Are you sure you want to delete documents with annotations?',
      [
        {
          text: 'Delete annotated documents',
          style: 'destructive',
          onPress: () => void deleteDocumentsOfQuery(docQuery),
        },
        {
          text: 'Skip annotated documents',
          // The same query narrowed, so annotated documents are neither deleted nor counted in the
          // toast.
          onPress: () => void deleteDocumentsOfQuery(excludeDocsWithAnnotations(docQuery)),
        },
        { text: 'Cancel', style: 'cancel' },
      ],
    )
  }

  // The number belongs to the moment of asking; the deletion runs the query itself after the
  // answer. This function resolves once the question is shown, and Cancel has no handler, so
  // nothing follows it.
  const count = await database.collections.documents.count(docQuery)
  showAlert(
    `Delete ${count} documents?`,
    `Are you sure you would like to delete ${count} documents?`,
    [
      { text: 'Delete', style: 'destructive', onPress: () => void deleteUnlessAnnotated() },
      { text: 'Cancel', style: 'cancel' },
    ],
  )
}
