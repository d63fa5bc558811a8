import {
  type ChangeEvent,
  createJsonPatchOperationsFromChangeEvents,
} from '#/database/changePatches'
import { databaseLogger } from '#/database/databaseLogger'
import type { RawCollection } from '#/database/rawCollection'
import type { HandleStateUpdateSideEffects } from '#/database/upperRoomCalls'
import type { LogLevel } from '#/foundations/logger'
import type { StateUpdateOptions, UserEvent } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { captureException } from '#/platform/crashReporter'

/** The options of a write to the document database. */
export interface DatabaseUpdateOptions extends StateUpdateOptions {
  /** Stores the change without a user event: the server never hears of it. */
  dangerouslySkipSideEffects?: boolean
  /** Makes it a failure when there is nothing to update. */
  errorMessageIfNothingFound?: string | false
  logLevelIfNothingFound?: LogLevel | 'off'
  shouldErrorIfSomeNotInserted?: boolean
  shouldWarnIfAnyMissing?: boolean
}

export interface DatabaseUpdateResult<T> {
  queryResult: T
  userEvent?: UserEvent
}

/** Marks the records of one write, so that their changes can be told from those of other writes. */
export interface LastLocalUpdate {
  id: string
}

/** Bookkeeping of this device; its records have no place for the mark of their write. */
export const collectionsWithoutSideEffects: readonly string[] = [
  'global_tags',
  'state_syncing_key_value_pairs',
  'state_syncing_updates',
]

interface SideEffects {
  options: Partial<DatabaseUpdateOptions>
  rawCollection: RawCollection
  handleStateUpdateSideEffects: HandleStateUpdateSideEffects
  /** Removed records carry no mark of their write. */
  idsOfItemsToBeDeleted?: readonly string[] | 'all'
}

/** Runs a write and records what it changed as one user event. */
export async function performDatabaseUpdatesWithSideEffects<T>(
  { options, rawCollection, handleStateUpdateSideEffects, idsOfItemsToBeDeleted = [] }: SideEffects,
  write: (lastLocalUpdate?: LastLocalUpdate) => Promise<T>,
): Promise<DatabaseUpdateResult<T>> {
  if (collectionsWithoutSideEffects.includes(rawCollection.name)) {
    return { queryResult: await write(), userEvent: undefined }
  }

  const lastLocalUpdate = { id: ulid() }
  const deletedIds = new Set(idsOfItemsToBeDeleted === 'all' ? [] : idsOfItemsToBeDeleted)
  const isOwnChange = ({ operation, documentId, documentData }: ChangeEvent) =>
    documentData.localOnly?.lastLocalUpdate?.id === lastLocalUpdate.id ||
    (operation === 'DELETE' && (idsOfItemsToBeDeleted === 'all' || deletedIds.has(documentId)))

  const changes: ChangeEvent[] = []
  const subscription = rawCollection.eventBulks$.subscribe(({ events }) => {
    changes.push(...(events as ChangeEvent[]).filter(isOwnChange))
  })
  const [result] = await Promise.allSettled([write(lastLocalUpdate)])
  subscription.unsubscribe()

  const recordUserEvent = () =>
    handleStateUpdateSideEffects({
      ...(options as DatabaseUpdateOptions),
      correlationId: options.correlationId || ulid(),
      jsonPatchOperations: createJsonPatchOperationsFromChangeEvents(changes, rawCollection),
    })

  if (result.status === 'rejected') {
    // What was stored before the failure has to reach the server all the same.
    if (changes.length > 0 && !options.dangerouslySkipSideEffects) {
      await recordUserEvent().catch((error) =>
        databaseLogger.error('A change that was stored in part is not recorded', {
          error: String(error),
        }),
      )
    }
    throw result.reason
  }
  return options.dangerouslySkipSideEffects
    ? { queryResult: result.value }
    : { ...(await recordUserEvent()), queryResult: result.value }
}

/** Logs that an update had nothing to change, and fails when the caller counted on it. */
export function handleWhenFindAndUpdateFunctionFoundNothing({
  errorMessageIfNothingFound,
  extraLogInfo,
  logLevelIfNothingFound = 'warn',
  methodName,
}: Pick<DatabaseUpdateOptions, 'errorMessageIfNothingFound' | 'logLevelIfNothingFound'> & {
  extraLogInfo: Record<string, unknown>
  methodName: string
}): void {
  const foundNothing = `${methodName} found nothing`
  if (logLevelIfNothingFound !== 'off') {
    databaseLogger[logLevelIfNothingFound](errorMessageIfNothingFound || foundNothing, {
      ...extraLogInfo,
      databaseMethodName: methodName,
    })
  }
  if (errorMessageIfNothingFound) {
    // The message and the query may hold people's texts; the report does without.
    captureException(new Error(foundNothing), { eventName: extraLogInfo.eventName })
    throw new Error(errorMessageIfNothingFound)
  }
}
