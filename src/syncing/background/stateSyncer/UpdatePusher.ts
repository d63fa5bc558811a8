import { toPersistentUpdate } from '#/database/writes/queuedUpdates'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeLogger } from '#/foundations/logger'
import { makesRecord } from '#/foundations/recordPaths'
import type { JsonPatchOperation, PersistentUpdate, UserEvent } from '#/foundations/stateTypes'
import { IS_CHUNKING_SUPPORTED, SCHEMA_VERSION } from '#/syncing/background/stateSyncer/protocol'
import { getResponseStatus } from '#/syncing/background/stateSyncer/responseStatus'
import {
  isDocumentUpdate,
  type StoredUpdate,
  type SyncingRecords,
} from '#/syncing/background/stateSyncer/SyncingRecords'
import type { Surroundings } from '#/syncing/background/stateSyncer/surroundings'
import { joinRecords } from '#/syncing/background/twoDevices/joinRecords'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'

const logger = makeLogger('stateSyncing')

const MAX_OPERATIONS = 299
const MAX_SMALL_UPDATES = 10
const FIRST_RETRY_MS = 1000
const FURTHER_RETRY_MS = 10_000

/** Up to the update that brings the operations past the limit; ten when none does. */
export function getNumUpdatesToSendToServerInSingleRequest(
  updates: Pick<PersistentUpdate, 'patch'>[],
): number {
  let operationCount = 0
  const lastIndex = updates.findIndex(({ patch }) => {
    operationCount += patch.length
    return operationCount > MAX_OPERATIONS
  })
  return lastIndex < 0 ? Math.min(updates.length, MAX_SMALL_UPDATES) : lastIndex + 1
}

/**
 * Sends what the user changed to the server, oldest first. An update leaves the queue only after
 * the server has accepted it, so the server can be sent an update twice, but never misses one.
 */
export class UpdatePusher {
  /** Between a request and its bookkeeping. */
  isSendingUpdatesToServer = false
  /** Null unless the last attempt failed. */
  nextNetworkPostRetryAt: number | null = null
  /** The server has refused a request as too large. */
  truncateCachedEvents = false
  private maxUpdatesPerRequest = Number.POSITIVE_INFINITY
  /** Even a single update was too large: the server gets by without knowing how to undo it. */
  private shouldOmitReversePatches = false

  constructor(
    private readonly records: SyncingRecords,
    private readonly surroundings: Surroundings,
    private readonly pullState: () => Promise<object>,
    private readonly onSessionRefused: () => void,
  ) {}

  async queueStateUpdateFromForeground(event: UserEvent): Promise<void> {
    await this.records.putUpdates([{ id: event.id, update: toPersistentUpdate(event) }], 0)
    this.countQueued(event)
  }

  /** Changes of documents reach the queue by themselves: both are stored in one transaction. */
  countQueued(event: UserEvent): void {
    this.records.cachedUpdatesStats.serverUpdates += 1
    this.records.countForMerge(toPersistentUpdate(event))
  }

  /**
   * Without a patch of its own the update goes to the server, but never into the cached state: that
   * gets the change with the next pull.
   */
  async queueAgain(event: UserEvent): Promise<void> {
    const update = { patch: [], reverse: [], timestamp: event.timestamp, eventForServer: event }
    await this.records.putUpdates([{ id: event.id, update }], 0)
    this.records.cachedUpdatesStats.serverUpdates += 1
  }

  /** Whether the queue holds anything is known without reading it, unless `force` is set. */
  async getQueuedUpdatesForServer(force = false): Promise<StoredUpdate[]> {
    const { cachedUpdatesStats } = this.records
    if ((!force && cachedUpdatesStats.serverUpdates <= 0) || !this.records.isReady) {
      return []
    }
    const updates = await this.records.readUpdates(0)
    cachedUpdatesStats.serverUpdates = updates.length
    return updates
  }

  async getQueuedUpdateKeysForServer(force = false): Promise<string[]> {
    return (await this.getQueuedUpdatesForServer(force)).map(({ id }) => id)
  }

  async foregroundToServerUpdatesStillQueued(): Promise<number> {
    return this.records.isReady ? this.records.countQueuedUpdates() : 0
  }

  /** One attempt to send the oldest updates; a later one follows when it fails. */
  async consumeBackgroundToServerUpdates(): Promise<void> {
    if (this.surroundings.now() < (this.nextNetworkPostRetryAt ?? 0)) {
      return
    }
    const queuedUpdates = await this.getQueuedUpdatesForServer()
    if (queuedUpdates.length === 0) {
      return
    }
    const count = Math.min(
      getNumUpdatesToSendToServerInSingleRequest(queuedUpdates.map(({ update }) => update)),
      this.maxUpdatesPerRequest,
    )
    const updates = queuedUpdates.slice(0, count)
    this.isSendingUpdatesToServer = true
    try {
      const events = updates.flatMap(({ update }) => update.eventForServer ?? [])
      const response = await this.postEvents(await this.joinWithServer(events))
      if (!response.ok) {
        logger.error('Update network request failed', {
          status: response.status,
          bodyLength: (await response.text()).length,
          updateIds: updates.map(({ id }) => id),
        })
        this.onServerUpdateRequestError(null)
        return
      }
      this.surroundings.emit(
        BackgroundPortalEvent.UpdatesSent,
        updates.map(({ id }) => id),
      )
      await this.takeOffQueue(updates)
      this.isSendingUpdatesToServer = false
      this.nextNetworkPostRetryAt = null
    } catch (error) {
      const status = getResponseStatus(error)
      if (status === 413) {
        this.truncateCachedEvents = true
        this.maxUpdatesPerRequest = Math.max(1, Math.floor(count / 2))
        this.shouldOmitReversePatches ||= count === 1
      }
      this.onServerUpdateRequestError(error)
      if (status === 401) {
        this.onSessionRefused()
      }
    }
  }

  /** Doesn't wait for the next retry: somebody wants to leave. */
  async pushUntilFailure(): Promise<void> {
    this.nextNetworkPostRetryAt = null
    while (
      this.nextNetworkPostRetryAt === null &&
      this.surroundings.isOnline() &&
      (await this.foregroundToServerUpdatesStillQueued()) > 0
    ) {
      await this.consumeBackgroundToServerUpdates()
    }
  }

  onServerUpdateRequestError(error: unknown): void {
    const wait = this.nextNetworkPostRetryAt === null ? FIRST_RETRY_MS : FURTHER_RETRY_MS
    this.nextNetworkPostRetryAt = this.surroundings.now() + wait
    this.isSendingUpdatesToServer = false
    logger.debug('Pushing updates failed', { error: String(error), wait })
  }

  /** The state is asked for only where a record is made, which most accounts have long had. */
  private async joinWithServer(events: UserEvent[]): Promise<UserEvent[]> {
    if (!events.some(({ dataUpdates }) => dataUpdates?.forwardPatch.some(makesRecord))) {
      return events
    }
    const serverState = await this.pullState()
    return events.map((event) => ({
      ...event,
      ...(event.dataUpdates && {
        dataUpdates: {
          ...event.dataUpdates,
          forwardPatch: joinRecords(event.dataUpdates.forwardPatch, serverState),
        },
      }),
    }))
  }

  private postEvents(events: UserEvent[]): Promise<Response> {
    const url = `${this.surroundings.getServerBaseUrl()}/ombrel/api/state/update/`
    return this.surroundings.requestWithAuth(url, {
      method: 'POST',
      credentials: 'include',
      mode: 'cors',
      body: JSON.stringify({
        events: this.truncateCachedEvents ? events.map(this.shortenEvent) : events,
        schemaVersion: SCHEMA_VERSION,
        isChunkingSupported: IS_CHUNKING_SUPPORTED,
      }),
    })
  }

  private readonly shortenEvent = (event: UserEvent): UserEvent => {
    const { dataUpdates } = event
    return {
      ...event,
      dataUpdates: dataUpdates && {
        ...dataUpdates,
        reversePatch: this.shouldOmitReversePatches
          ? []
          : dataUpdates.reversePatch.map(removeWhatNeverSyncs),
      },
    }
  }

  private async takeOffQueue(updates: StoredUpdate[]): Promise<void> {
    const documentUpdates = updates.filter(({ update }) => isDocumentUpdate(update))
    const otherUpdates = updates.filter(({ update }) => !isDocumentUpdate(update))
    await Promise.all([
      this.records.deleteUpdates(documentUpdates.map(({ id }) => id)),
      // These wait to be merged into the cached state.
      this.records.putUpdates(
        otherUpdates.map(({ id, update }) => {
          const { eventForServer: _, ...rest } = update
          return { id, update: rest }
        }),
        1,
      ),
    ])
    this.records.cachedUpdatesStats.serverUpdates -= updates.length
  }
}

const WHOLE_DOCUMENT_PATH = /^\/documents\/[^/]+$/

function removeWhatNeverSyncs(operation: JsonPatchOperation): JsonPatchOperation {
  return operation.op === 'add' && WHOLE_DOCUMENT_PATH.test(operation.path)
    ? { ...operation, value: removeNonSyncingProperties({ ...(operation.value as Document) }) }
    : operation
}
