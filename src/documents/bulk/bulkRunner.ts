import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import { makeTakenQuery } from '#/documents/bulk/takeList'
import { makeLogger } from '#/foundations/logger'
import type { MangoQuery } from '#/foundations/stateTypes'
import { captureException } from '#/platform/crashReporter'
import { accountNote } from '#/store/accountNote'
import {
  getRecentUserEventsWithDataUpdates,
  recentUndoneUserEvents,
} from '#/store/state/recordedEvents'
import { createToast, type ToastOptions } from '#/store/toasts'
import { undoDocumentAction } from '#/syncing/foreground/undo'

const logger = makeLogger('bulkRunner')

const PAUSE_BETWEEN_BATCHES_MS = 1000

/** One run exists at a time in the app. Its writes share a correlation id, so they are undone together. */
export interface BulkRun {
  correlationId?: string
}
let currentRun: BulkRun | undefined

/**
 * That a run goes on. The next start could not undo what was done before, so it doesn't go on with the rest but tells
 * that there is one.
 */
const getRunNote = () => accountNote<{ startedAt: number }>('bulkRun')

export interface BulkDocumentAction {
  docQuery: MangoQuery | null | undefined
  applyBulkActionToBatch: (
    ids: string[],
    options: DatabaseUpdateOptions,
  ) => Promise<Partial<DatabaseUpdateResult<unknown>>>
  /** The toast after each batch; `updatedDocsCount` counts full batches, so it can pass the total. */
  createToastOptions?: (progress: BulkProgress) => ToastOptions
  afterFinish?: (eventIds: string[]) => void
  batchSize?: number
  /** Without a user interaction there are no toasts and `afterFinish` is not called. */
  options: DatabaseUpdateOptions
  /** Called before the first batch, also when there is nothing to do. */
  onDocumentsCounted?: (count: number) => void
  /** A run claimed beforehand, for actions that write something else first. */
  run?: BulkRun
}

export interface BulkProgress {
  /** The last one written, with which all of them are taken back. */
  eventId: string | undefined
  updatedDocsCount: number
  totalDocsToUpdateCount: number
  isFinished: boolean
}

/** Nothing, and a toast that says so, while another bulk action is going on. */
export function claimBulkRun(correlationId?: string): BulkRun | undefined {
  if (currentRun) {
    createToast({
      content: 'Please, wait for the previous bulk action to finish',
      category: 'warning',
    })
    return undefined
  }
  currentRun = { correlationId }
  return currentRun
}

export function endBulkRun(run: BulkRun): void {
  if (currentRun === run) {
    currentRun = undefined
    getRunNote().write(null)
  }
}

export function tellUnfinishedRun(): void {
  if (getRunNote().read() && !currentRun) {
    getRunNote().write(null)
    createToast({
      content: 'The app was closed before all documents were updated',
      category: 'warning',
      duration: 5000,
    })
  }
}

const wasUndone = ({ correlationId }: BulkRun): boolean =>
  recentUndoneUserEvents.some((event) => event.correlationId === correlationId)

/** The undo came while a batch was being written, and could not take that one back yet. */
async function undoLateWrites(run: BulkRun): Promise<void> {
  const lateEvent = getRecentUserEventsWithDataUpdates().find(
    ({ correlationId }) => correlationId === run.correlationId,
  )
  if (lateEvent) {
    await undoDocumentAction(lateEvent.id, 'click')
  }
}

/**
 * Applies one change to every document of a query, a batch a second, so that the app stays usable
 * and each write stays small. Resolves after the first batch.
 */
export async function doBulkActionOnDocs(action: BulkDocumentAction): Promise<void> {
  const { docQuery, options } = action
  const run = action.run ?? claimBulkRun(options.correlationId)
  if (!run) {
    return
  }
  await endingRunOnFailure(run, options, async () => {
    const ids = docQuery ? await database.collections.documents.findIds(docQuery) : []
    action.onDocumentsCounted?.(ids.length)
    if (ids.length === 0) {
      logger.warn('No documents found for bulk action, cancelling')
      endBulkRun(run)
      return
    }
    if (options.userInteraction) {
      getRunNote().write({ startedAt: Date.now() })
    }
    await applyNextBatch({ action, run, ids, processedCount: 0, eventIds: [] })
  })
}

async function applyNextBatch({
  action,
  run,
  ids,
  processedCount,
  eventIds,
}: {
  action: BulkDocumentAction
  run: BulkRun
  ids: string[]
  processedCount: number
  eventIds: string[]
}): Promise<void> {
  const { applyBulkActionToBatch, createToastOptions, afterFinish, batchSize = 1000 } = action
  const batch = ids.slice(processedCount, processedCount + batchSize)
  // During a run, people go on, and may take a document out of the list to keep it from this.
  const query = makeTakenQuery({ query: action.docQuery!, ids: batch })!
  const idsLeft = await database.collections.documents.findIds(query)
  const updateResult =
    idsLeft.length > 0
      ? await applyBulkActionToBatch(idsLeft, {
          ...action.options,
          correlationId: run.correlationId,
        })
      : {}
  if (wasUndone(run)) {
    await undoLateWrites(run)
    endBulkRun(run)
    return
  }
  const { userEvent } = updateResult
  run.correlationId ??= userEvent?.correlationId
  const eventIdsSoFar = userEvent ? [...eventIds, userEvent.id] : eventIds
  const updatedDocsCount = processedCount + batchSize
  const isFinished = updatedDocsCount >= ids.length

  if (isFinished) {
    endBulkRun(run)
  } else {
    setTimeout(() => {
      if (wasUndone(run)) {
        endBulkRun(run)
        return
      }
      void endingRunOnFailure(run, action.options, () =>
        applyNextBatch({
          action,
          run,
          ids,
          processedCount: updatedDocsCount,
          eventIds: eventIdsSoFar,
        }),
      )
    }, PAUSE_BETWEEN_BATCHES_MS)
  }

  if (!action.options.userInteraction) {
    return
  }
  if (createToastOptions) {
    createToast(
      createToastOptions({
        eventId: eventIdsSoFar.at(-1),
        updatedDocsCount,
        totalDocsToUpdateCount: ids.length,
        isFinished,
      }),
    )
  }
  if (isFinished) {
    afterFinish?.(eventIdsSoFar)
  }
}

/** Most batches run on timers, where nobody waits for the error: it ends the run and is told here. */
async function endingRunOnFailure(
  run: BulkRun,
  { eventName, userInteraction }: DatabaseUpdateOptions,
  work: () => Promise<void>,
): Promise<void> {
  try {
    await work()
  } catch (error) {
    endBulkRun(run)
    logger.error('Bulk action failed', { eventName, error: String(error) })
    captureException(error, { eventName })
    if (userInteraction) {
      createToast({ content: 'Oops! Not all documents could be updated', category: 'error' })
    }
  }
}
