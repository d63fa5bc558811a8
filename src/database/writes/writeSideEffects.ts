import { databaseLogger } from '#/database/databaseLogger'
import { getStorage } from '#/database/live/storedQueries'
import type { RawCollection } from '#/database/rawCollection'
import {
  type HandleStateUpdateSideEffects,
  onUserEventQueued,
  tellIfAskedFor,
} from '#/database/upperRoomCalls'
import {
  type ChangeEvent,
  createJsonPatchOperationsFromChangeEvents,
} from '#/database/writes/changePatches'
import { makeQueueCompanion } from '#/database/writes/queuedUpdates'
import type { WriteTarget } from '#/database/writes/recordWrites'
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
}

/**
 * Runs a write and records what it changed as one user event, which is stored in the same transaction:
 * no change is ever on the device without being on its way to the server. Records that another
 * write overtook are stored a moment later, with an event of their own in the same undo group.
 */
export async function performDatabaseUpdatesWithSideEffects<T>(
  { options, rawCollection, handleStateUpdateSideEffects }: SideEffects,
  write: (target: WriteTarget, lastLocalUpdate?: LastLocalUpdate) => Promise<T>,
): Promise<DatabaseUpdateResult<T>> {
  if (collectionsWithoutSideEffects.includes(rawCollection.name)) {
    return { queryResult: await write({ rawCollection }), userEvent: undefined }
  }
  const lastLocalUpdate = { id: ulid() }
  if (options.dangerouslySkipSideEffects) {
    return { queryResult: await write({ rawCollection }, lastLocalUpdate) }
  }

  const correlationId = options.correlationId || ulid()
  const answers: { userEvent?: UserEvent }[] = []
  const recordUserEvent = async (changes: ChangeEvent[]) => {
    let queuedEvent: UserEvent | undefined
    answers.push(
      await handleStateUpdateSideEffects({
        ...(options as DatabaseUpdateOptions),
        correlationId,
        jsonPatchOperations: createJsonPatchOperationsFromChangeEvents(changes, rawCollection),
        queueStateUpdateFromForeground: async (event) => {
          queuedEvent = event
        },
      }),
    )
    return queuedEvent
  }

  const context = `ombrel-write-${lastLocalUpdate.id}`
  const stopAccompanying = getStorage(rawCollection).accompany(context, async (changes) => {
    const event = await recordUserEvent(changes)
    return (
      event && {
        ...makeQueueCompanion(rawCollection, event),
        onStored: () => onUserEventQueued(event),
      }
    )
  })
  try {
    const queryResult = await write({ rawCollection, context }, lastLocalUpdate)
    if (answers.length === 0) {
      await recordUserEvent([])
    }
    return { ...answers[0], queryResult }
  } catch (error) {
    tellIfAskedFor(error, options)
    throw error
  } finally {
    stopAccompanying()
  }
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
