import { findLastFetch, findUnsentUpdates } from '#/database/migration/storageMigration'
import type { UserEvent } from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'
import { captureException } from '#/platform/crashReporter'
import { DiskFullError } from '#/platform/sqlite/errors'
import { findStateSyncer } from '#/syncing/background/currentSyncer'
import { keepUpdates, UnknownAccountError } from '#/syncing/background/keptUpdates'
import { parseUpdate } from '#/syncing/background/stateSyncer/SyncingRecords'

/**
 * Called before the database goes, for whatever reason. What was not sent yet is queued again when
 * the account that made it is signed in the next time. Where that can't be had, nothing goes until
 * the person has given the changes up.
 */
export async function keepUnsentChanges(): Promise<void> {
  try {
    const events = await findUnsentEvents()
    if (events.length > 0) {
      await keepUpdates(events, await findLastFetch().catch(() => null))
    }
  } catch (error) {
    captureException(error)
    if (await askWhetherToTryAgain(error)) {
      await keepUnsentChanges()
    }
  }
}

/** Names only what can help. */
function askWhetherToTryAgain(error: unknown): Promise<boolean> {
  const wayOn =
    error instanceof DiskFullError
      ? ' Free up some storage and try again, or go on without them.'
      : ''
  return new Promise((resolve) => {
    showAlert(
      'Some changes would be lost',
      `Your latest changes could not be sent to your account, nor kept for later.${wayOn}`,
      [
        ...(error instanceof UnknownAccountError
          ? []
          : [{ text: 'Try again', onPress: () => resolve(true) }]),
        { text: 'Discard changes', style: 'destructive', onPress: () => resolve(false) },
      ],
    )
  })
}

async function findUnsentEvents(): Promise<UserEvent[]> {
  const records = findStateSyncer()?.records
  const updates = (await findUnsentUpdates()).filter(({ id }) => !records?.isSettled(id))
  return updates.flatMap(({ value }) => parseUpdate(value)?.eventForServer ?? [])
}
