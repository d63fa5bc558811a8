import { isEqual, uniq } from 'lodash-es'
import { toPersistentUpdate } from '#/database/writes/queuedUpdates'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeLogger } from '#/foundations/logger'
import { HttpError } from '#/foundations/network/httpError'
import { DOCUMENT_PATH, getRemovedId } from '#/foundations/recordPaths'
import type {
  JsonPatchOperation,
  PersistentStateWithDocuments,
  PersistentUpdate,
  UserEvent,
} from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { showAlert } from '#/platform/alerts'
import { captureMessage } from '#/platform/crashReporter'
import {
  addRefusedChange,
  catchUp,
  getPatch,
  splitEvent,
  withPatch,
} from '#/syncing/background/stateSyncer/oversizedEvents'
import { IS_CHUNKING_SUPPORTED, SCHEMA_VERSION } from '#/syncing/background/stateSyncer/protocol'
import { getResponseStatus } from '#/syncing/background/stateSyncer/responseStatus'
import {
  isDocumentUpdate,
  type StoredUpdate,
  type SyncingRecords,
} from '#/syncing/background/stateSyncer/SyncingRecords'
import type { Surroundings } from '#/syncing/background/stateSyncer/surroundings'
import { withTimeLimit } from '#/syncing/background/stateSyncer/withTimeLimit'
import {
  countSendable,
  dependsOnServer,
  fitToServer,
} from '#/syncing/background/twoDevices/fitToServer'
import { getEditedId, repeatEdits } from '#/syncing/background/twoDevices/followEdits'
import { createUserEvent } from '#/syncing/createUserEvent'
import { keepTimestampsAfter } from '#/syncing/eventClock'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'
import { guardOldEvent } from '#/syncing/values/guards'
import { isHeld, isMerged, mergeValues } from '#/syncing/values/mergeValues'

const logger = makeLogger('stateSyncing')

const MAX_OPERATIONS = 299
const MAX_SMALL_UPDATES = 10
const FIRST_RETRY_MS = 1000
const FURTHER_RETRY_MS = 10_000
/** Each one finds what another device has written during the last. */
const MAX_MERGES = 3
/** One refusal may be a passing fault of something on the way. */
const REFUSALS_TO_GIVE_UP = 3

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
  /** Of the oldest update, which is too large even so. */
  private maxOperationsPerEvent = Number.POSITIVE_INFINITY
  private refusalsInARow = 0
  /** Too large, and not to be split. They stay in the queue, but are passed over until the next start. */
  private readonly refusedUpdates = new Map<string, PersistentUpdate>()

  constructor(
    private readonly records: SyncingRecords,
    private readonly surroundings: Surroundings,
    private readonly pullState: () => Promise<PersistentStateWithDocuments>,
    private readonly pullSoon: () => void,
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
    keepTimestampsAfter(event.timestamp)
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

  /** Those that a pull has to wait for. */
  async countSendableUpdates(): Promise<number> {
    return (await this.foregroundToServerUpdatesStillQueued()) - this.refusedUpdates.size
  }

  addRefusedChanges(state: PersistentStateWithDocuments): void {
    for (const { eventForServer } of this.refusedUpdates.values()) {
      addRefusedChange(state, eventForServer!)
    }
  }

  async discardQueuedUpdates(): Promise<void> {
    await this.records.deleteUpdates(await this.getQueuedUpdateKeysForServer(true))
    this.refusedUpdates.clear()
    await this.records.countQueuedUpdates()
  }

  /** One attempt to send the oldest updates; a later one follows when it fails. */
  async consumeBackgroundToServerUpdates(): Promise<void> {
    const waitMs = (this.nextNetworkPostRetryAt ?? 0) - this.surroundings.now()
    // No wait is longer, unless the clock was set back.
    if (waitMs > 0 && waitMs <= FURTHER_RETRY_MS) {
      return
    }
    let updates = await this.takeNextUpdates()
    if (updates.length === 0) {
      return
    }
    let part: UserEvent | undefined
    let rest: UserEvent | undefined
    this.isSendingUpdatesToServer = true
    try {
      const server = listEvents(updates).some(dependsOnServer) ? await this.pullState() : undefined
      updates = updates.slice(0, server && countSendable(listEvents(updates), server.documents))
      const events = listEvents(updates)
      if (events.length === 1) {
        ;[part, rest] = splitEvent(events[0]!, this.maxOperationsPerEvent)
      }
      const sentEvents = part ? [part] : events
      await this.send(sentEvents, server)
      await this.catchUpRefusedUpdates(sentEvents.flatMap(getPatch))
      if (rest) {
        await this.records.putUpdates([withEvent(updates[0]!, rest)], 0)
      } else {
        this.surroundings.emit(
          BackgroundPortalEvent.UpdatesSent,
          updates.map(({ id }) => id),
        )
        await this.takeOffQueue(updates)
        this.maxOperationsPerEvent = Number.POSITIVE_INFINITY
      }
      this.isSendingUpdatesToServer = false
      this.nextNetworkPostRetryAt = null
      this.refusalsInARow = 0
    } catch (error) {
      const status = getResponseStatus(error)
      this.onServerUpdateRequestError(error)
      if (status === 413) {
        await this.onTooLarge(updates, part, rest)
      } else if (status === 401) {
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
      (await this.countSendableUpdates()) > 0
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

  private async takeNextUpdates(): Promise<StoredUpdate[]> {
    if (this.records.cachedUpdatesStats.serverUpdates <= this.refusedUpdates.size) {
      return []
    }
    const queued = (await this.getQueuedUpdatesForServer()).filter(
      ({ id }) => !this.refusedUpdates.has(id),
    )
    const firstAlone = queued.findIndex(
      ({ update: { eventForServer, wasRefused } }) => wasRefused || eventForServer?.listChange,
    )
    const count = Math.min(
      getNumUpdatesToSendToServerInSingleRequest(queued.map(({ update }) => update)),
      this.maxUpdatesPerRequest,
      firstAlone < 0 ? queued.length : Math.max(1, firstAlone),
    )
    return queued.slice(0, count)
  }

  /** `state`: what has changed on the server since the last pull, where that matters. */
  private async send(
    events: UserEvent[],
    state: PersistentStateWithDocuments | undefined,
  ): Promise<void> {
    if (!state) {
      return this.postEvents(events)
    }
    const ids = Object.keys(state.documents)
    const held = {
      deletedCopies: await this.records.findDeletedCopies(ids),
      deletions: await this.records.findDeletions(ids),
      deletedSincePull: await this.records.readDeletedSincePull(),
    }
    // Notes that another device has deleted with their document are listed until they go by themselves.
    const listedNotes = Object.values(state.documents).flatMap(({ category, children = [] }) =>
      category === Category.Highlight ? children : [],
    )
    const fittedEvents = events.map((event) => fitToServer(event, state, held))
    const patch = fittedEvents.flatMap(getPatch)
    const deletedIds = patch
      .flatMap((it) => getRemovedId(it) ?? [])
      .filter((id) => !state.documents[id]?.deleted_at || listedNotes.includes(id))
    if (deletedIds.length > 0) {
      // Before the request: the app may be killed before it pulls again.
      await this.records.addDeletedSincePull(deletedIds)
    }
    await this.postEvents(fittedEvents)
    if (deletedIds.length > 0) {
      // Only a pull that comes soon can tell what was on its way then from what came later.
      this.pullSoon()
    }
    if (events[0]!.listChange) {
      await this.confirmListChange(events[0]!)
    }
    await this.confirmEdits(patch)
    await this.confirmMerges(events)
  }

  /** The server passes a change of a list over, without a word, where another device got in between. */
  private async confirmListChange(event: UserEvent): Promise<void> {
    const missing = fitToServer(withPatch({ ...event, id: ulid() }, []), await this.pullState())
    if (getPatch(missing).length > 0) {
      await this.postEvents([missing])
    }
  }

  /** Another device may have deleted a highlight while a tag or a text for it was on its way. */
  private async confirmEdits(patch: JsonPatchOperation[]): Promise<void> {
    const editedIds = uniq(patch.flatMap((it) => getEditedId(it) ?? []))
    // What this device has deleted since is not to come back.
    const highlightIds = editedIds.length > 0 ? await this.records.findHighlightIds(editedIds) : []
    if (highlightIds.length === 0) {
      return
    }
    const edits = patch.filter((it) => highlightIds.includes(getEditedId(it) ?? ''))
    const forwardPatch = repeatEdits(edits, (await this.pullState()).documents)
    if (forwardPatch.length > 0) {
      const dataUpdates = { forwardPatch, reversePatch: [] }
      await this.postEvents([createUserEvent({ eventName: 'lost-links-restored', dataUpdates })])
    }
  }

  /** The server passes a merged value over where another device was faster. */
  private async confirmMerges(events: UserEvent[]): Promise<void> {
    const changes = events.flatMap(({ dataUpdates }) => dataUpdates ?? [])
    const isNeeded = changes.some(({ forwardPatch }) => forwardPatch.some(isMerged))
    for (let attempt = 0; isNeeded && attempt < MAX_MERGES; attempt++) {
      const state = await this.pullState()
      // A document that hasn't changed although it was written to needs no test.
      const forwardPatch = mergeValues(changes, state).filter(
        ({ op, path }) => op !== 'test' || isHeld(state, path),
      )
      if (forwardPatch.length === 0) {
        return
      }
      const dataUpdates = { forwardPatch, reversePatch: [] }
      await this.postEvents([createUserEvent({ eventName: 'lost-links-restored', dataUpdates })])
    }
  }

  /** Fewer updates next time, then no reverse patch, then fewer operations, until nothing is left to try. */
  private async onTooLarge(
    updates: StoredUpdate[],
    part: UserEvent | undefined,
    rest: UserEvent | undefined,
  ): Promise<void> {
    this.truncateCachedEvents = true
    this.maxUpdatesPerRequest = Math.max(1, Math.floor(updates.length / 2))
    if (updates.length > 1 || !part) {
      return
    }
    const half = Math.ceil(getPatch(part).length / 2)
    if (!this.shouldOmitReversePatches) {
      this.shouldOmitReversePatches = true
    } else if (splitEvent(part, half)[1]) {
      this.maxOperationsPerEvent = half
      // The server is there, and a smaller request is worth trying at once.
      this.nextNetworkPostRetryAt = null
    } else if (updates[0]!.update.wasRefused || ++this.refusalsInARow >= REFUSALS_TO_GIVE_UP) {
      await this.setAside(updates[0]!, part, rest)
    }
  }

  private async setAside(stored: StoredUpdate, event: UserEvent, rest?: UserEvent): Promise<void> {
    const { id, update } = stored
    // The cached state gets the whole change from the row that holds the rest.
    const refused: StoredUpdate = rest
      ? {
          id: event.id,
          update: { ...update, patch: [], reverse: [], eventForServer: event, wasRefused: true },
        }
      : { id, update: { ...update, wasRefused: true } }
    await this.records.putUpdates(rest ? [refused, withEvent(stored, rest)] : [refused], 0)
    await this.records.countQueuedUpdates()
    const wasTold = update.wasRefused || this.refusedUpdates.size > 0
    this.refusedUpdates.set(refused.id, refused.update)
    this.maxOperationsPerEvent = Number.POSITIVE_INFINITY
    this.refusalsInARow = 0
    this.nextNetworkPostRetryAt = null

    const report = { eventName: event.name, length: JSON.stringify(getPatch(event)).length }
    logger.error('The server refuses a change as too large', report)
    captureMessage('The server refuses a change as too large', report)
    if (!wasTold) {
      showAlert(
        'A change is too large to sync',
        'It stays on this device, and is tried again at the next start. Everything else syncs as usual.',
      )
    }
  }

  private async catchUpRefusedUpdates(sentPatch: JsonPatchOperation[]): Promise<void> {
    for (const [id, update] of this.refusedUpdates) {
      const event = update.eventForServer!
      const patch = catchUp(getPatch(event), sentPatch)
      if (event.listChange || isEqual(patch, getPatch(event))) {
        continue
      }
      if (patch.length === 0) {
        await this.takeOffQueue([{ id, update }])
        this.refusedUpdates.delete(id)
      } else {
        const caughtUp = withEvent({ id, update }, withPatch(event, patch))
        await this.records.putUpdates([caughtUp], 0)
        this.refusedUpdates.set(id, caughtUp.update)
      }
    }
  }

  private postEvents(events: UserEvent[]): Promise<void> {
    const { surroundings } = this
    const url = `${surroundings.getServerBaseUrl()}/ombrel/api/state/update/`
    return withTimeLimit(surroundings.requestTimeLimitMs, async (signal) => {
      const response = await surroundings.requestWithAuth(url, {
        method: 'POST',
        credentials: 'include',
        mode: 'cors',
        signal,
        body: JSON.stringify({
          events: this.truncateCachedEvents ? events.map(this.shortenEvent) : events,
          schemaVersion: SCHEMA_VERSION,
          isChunkingSupported: IS_CHUNKING_SUPPORTED,
        }),
      })
      if (!response.ok) {
        logger.error('Update network request failed', {
          status: response.status,
          bodyLength: (await response.text()).length,
          updateIds: events.map(({ id }) => id),
        })
        throw new HttpError(response)
      }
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

const listEvents = (updates: StoredUpdate[]): UserEvent[] =>
  updates.flatMap(({ update }) => update.eventForServer ?? []).map(guardOldEvent)

const withEvent = ({ id, update }: StoredUpdate, eventForServer: UserEvent): StoredUpdate => ({
  id,
  update: { ...update, eventForServer },
})

function removeWhatNeverSyncs(operation: JsonPatchOperation): JsonPatchOperation {
  return operation.op === 'add' && DOCUMENT_PATH.test(operation.path)
    ? { ...operation, value: removeNonSyncingProperties({ ...(operation.value as Document) }) }
    : operation
}
