/*
 * Builds the record of one user action: its ids, its time, the patches it made and the records
 * these touch. The timestamp comes from a shared clock that never goes back, so it can run ahead
 * of the device's own.
 */
import {
  appCategory,
  appVersion,
  channel,
  commitId,
  os,
} from '#/foundations/build/environmentFlags'
import type {
  DataUpdates,
  JsonPatchOperation,
  UserEvent,
  UserEventEnvironment,
  UserInteraction,
} from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { takeTimestamp } from '#/syncing/eventClock'

/**
 * Made once when the module loads, so all events of one run share these session ids.
 */
const environment: UserEventEnvironment = {
  agent: { category: appCategory, version: appVersion },
  app: {
    category: appCategory,
    commitId,
    sessions: {
      focusSessionId: ulid(),
      instanceSessionId: ulid(),
      pageSessionId: ulid(),
      windowSessionId: ulid(),
    },
    version: appVersion,
  },
  channel,
  os,
}

/** Within it, timestamps may only tell the order of what is done at once. */
const AHEAD_MS = 1000

export function createUserEvent({
  correlationId,
  dataUpdates,
  eventName,
  userInteraction,
}: {
  correlationId?: string
  dataUpdates?: Pick<DataUpdates, 'forwardPatch' | 'reversePatch'>
  eventName: string
  userInteraction?: UserInteraction
}): UserEvent {
  const id = ulid()
  const now = Date.now()
  // If the last timestamp was 8000 and the device now says 5000, this stays 8000. The lead of 3000
  // exceeds AHEAD_MS, so madeAt records 5000.
  const timestamp = takeTimestamp()
  return {
    id,
    name: eventName,
    timestamp,
    // The device's clock was ahead for a while. What others have done since is told by the time that it is.
    ...(timestamp - now > AHEAD_MS && { madeAt: now }),
    correlationId: correlationId || id,
    ...(userInteraction && { userInteraction: { name: userInteraction } }),
    ...(dataUpdates && {
      dataUpdates: { ...dataUpdates, itemsUpdated: getItemsUpdated(dataUpdates.forwardPatch) },
    }),
    environment,
  }
}

/**
 * Two patches under /documents/a give one item with type documents and id a; a path with a single
 * part gives a type alone.
 */
function getItemsUpdated(operations: JsonPatchOperation[]): DataUpdates['itemsUpdated'] {
  const itemsByKey = new Map<string, { type: string; id?: string }>()
  for (const { path } of operations) {
    const [type = '', id] = path.split('/').filter(Boolean)
    const key = `${type}/${id ?? ''}`
    if (!itemsByKey.has(key)) {
      itemsByKey.set(key, id === undefined ? { type } : { type, id })
    }
  }
  return [...itemsByKey.values()]
}
