import { fillObjectDataBeforeInsert, now } from 'rxdb'
import { getStorage } from '#/database/live/storedQueries'
import type { RawCollection } from '#/database/rawCollection'
import type { StateSyncingUpdate } from '#/database/schemas/stateSyncingUpdatesSchema'
import type { Companion } from '#/database/storage/storageInstance'
import type { PersistentUpdate, UserEvent } from '#/foundations/stateTypes'

/** The event as it waits for the server. */
export function toPersistentUpdate(event: UserEvent): PersistentUpdate {
  const { forwardPatch = [], reversePatch = [] } = event.dataUpdates ?? {}
  return {
    patch: forwardPatch,
    reverse: reversePatch,
    timestamp: event.timestamp,
    eventForServer: event,
  }
}

/** The event as a row of the server's queue, to be stored with the change that it tells of. */
export function makeQueueCompanion(documents: RawCollection, event: UserEvent): Companion {
  const { database } = documents
  const queue = database.collections.state_syncing_updates!
  const row: StateSyncingUpdate = {
    id: event.id,
    sentToServer: 0,
    value: JSON.stringify(toPersistentUpdate(event)),
  }
  return {
    storage: getStorage(queue),
    records: [
      {
        ...fillObjectDataBeforeInsert(queue.schema, row),
        _meta: { lwt: now() },
        _rev: `1-${database.token}`,
      },
    ],
  }
}
