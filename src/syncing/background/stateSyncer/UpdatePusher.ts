import { intersection, isEqual, mapValues, pick, pickBy, uniq } from 'lodash-es'
import { toPersistentUpdate } from '#/database/writes/queuedUpdates'
import { Category } from '#/foundations/documents/documentEnums'
import { makeLogger } from '#/foundations/logger'
import { HttpError } from '#/foundations/network/httpError'
import { withTimeLimit } from '#/foundations/network/withTimeLimit'
import { getDocumentId, getRemovedId } from '#/foundations/recordPaths'
import type {
  JsonPatchOperation,
  PersistentStateWithDocuments,
  PersistentUpdate,
  UserEvent,
} from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { getValueAt } from '#/store/state/persistentDiff'
import { OversizedUpdates, withEvent } from '#/syncing/background/stateSyncer/OversizedUpdates'
import { getPatch, withPatch } from '#/syncing/background/stateSyncer/oversizedEvents'
import { IS_CHUNKING_SUPPORTED, SCHEMA_VERSION } from '#/syncing/background/stateSyncer/protocol'
import { getResponseStatus } from '#/syncing/background/stateSyncer/responseStatus'
import type { StoredUpdate, SyncingRecords } from '#/syncing/background/stateSyncer/SyncingRecords'
import type { Surroundings } from '#/syncing/background/stateSyncer/surroundings'
import { listHighlights } from '#/syncing/background/twoDevices/findCorrection'
import { leaveOutNews } from '#/syncing/background/twoDevices/findUnseen'
import {
  countSendable,
  dependsOnServer,
  fitToServer,
  readDeleted,
} from '#/syncing/background/twoDevices/fitToServer'
import { getEditedId, repeatEdits } from '#/syncing/background/twoDevices/followEdits'
import { keepSaved, listSavedIds } from '#/syncing/background/twoDevices/keepSaved'
import { LeftAlone } from '#/syncing/background/twoDevices/LeftAlone'
import { mayBeOvertaken, type ReadElsewhere } from '#/syncing/background/twoDevices/listOvertaken'
import {
  findNewTagName,
  listLaterKeys,
  listLostTags,
  type Renaming,
  readRenaming,
  renameInEvent,
  reverseTagChanges,
  takeRenamingsBack,
  takeTagsBack,
} from '#/syncing/background/twoDevices/newTagNames'
import { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { findPassedOver, getExtendedId } from '#/syncing/background/twoDevices/splitExtensions'
import { UndoneBeforeSent } from '#/syncing/background/twoDevices/UndoneBeforeSent'
import { createUserEvent } from '#/syncing/createUserEvent'
import { keepTimestampsAfter } from '#/syncing/eventClock'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'
import { isUndo, LOST_LINKS_RESTORED_EVENT_NAME } from '#/syncing/steeringEvents'
import { guardOldEvent } from '#/syncing/values/guards'
import { isMerged, mergeValues } from '#/syncing/values/mergeValues'
import { sendMembers } from '#/syncing/values/records'

const logger = makeLogger('stateSyncing')

type Server = ServerState<PersistentStateWithDocuments>

const MAX_OPERATIONS = 299
const MAX_SMALL_UPDATES = 10
const FIRST_RETRY_MS = 1000
const FURTHER_RETRY_MS = 10_000
/** Each one finds what another device has written during the last. */
const MAX_MERGES = 3

interface PushAnswer {
  /** Events that it has had from a request whose answer was lost. */
  appliedBefore?: string[]
  /** Feeds may send a teaser only: what somebody wants to read gets its article now. */
  isReadingPosts?: boolean
}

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

/** All of the actions that were taken back meanwhile. */
function listUndone(updates: StoredUpdate[]): StoredUpdate[] {
  const events = updates.flatMap(({ update }) => update.eventForServer ?? [])
  const undoneIds = new Set(events.filter(isUndo).map(({ correlationId }) => correlationId))
  return updates.filter(({ update }) => undoneIds.has(update.eventForServer?.correlationId ?? ''))
}

const listExtended = (event: UserEvent): string[] =>
  getPatch(event).flatMap((it) => getExtendedId(it) ?? [])

/** What this device has done to tags since the last pull. The queue no longer has it. */
interface SentTagChanges {
  pulledAt?: unknown
  /** Newest first. */
  reversal: JsonPatchOperation[]
  renamings: Renaming[]
  /** What others had renamed before. */
  lostKeys: Set<string>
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
  private readonly oversized: OversizedUpdates
  private readonly leftAlone = new LeftAlone()
  private readonly undoneBeforeSent = new UndoneBeforeSent()
  private readonly readElsewhere: ReadElsewhere = new Map()
  /** Of events that no request has held yet. Those of the app's last run aren't known to be. */
  private readonly untriedIds = new Set<string>()
  private sentTagChanges?: SentTagChanges
  private readonly startedAt = Date.now()

  constructor(
    private readonly records: SyncingRecords,
    private readonly surroundings: Surroundings,
    private readonly pullState: () => Promise<Server>,
    private readonly pullSoon: () => void,
    private readonly pullLateNews: () => void,
    private readonly onSessionRefused: () => void,
  ) {
    this.oversized = new OversizedUpdates(records)
  }

  async queueStateUpdateFromForeground(event: UserEvent): Promise<void> {
    await this.records.putUpdates([{ id: event.id, update: toPersistentUpdate(event) }], 0)
    this.countQueued(event)
  }

  countQueued(event: UserEvent): void {
    this.untriedIds.add(event.id)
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
    return (await this.foregroundToServerUpdatesStillQueued()) - this.oversized.count
  }

  addRefusedChanges(state: PersistentStateWithDocuments): void {
    this.oversized.addChangesTo(state)
  }

  async discardQueuedUpdates(): Promise<void> {
    await this.records.giveUp(await this.getQueuedUpdateKeysForServer(true))
    this.oversized.forget()
    await this.records.countQueuedUpdates()
  }

  /** One attempt to send the oldest updates; a later one follows when it fails. */
  async consumeBackgroundToServerUpdates(): Promise<void> {
    const waitMs = (this.nextNetworkPostRetryAt ?? 0) - this.surroundings.now()
    // No wait is longer, unless the clock was set back.
    if (waitMs > 0 && waitMs <= FURTHER_RETRY_MS) {
      return
    }
    const queued = await this.listSendable()
    let updates = queued.slice(0, this.countForRequest(queued))
    if (updates.length === 0) {
      const isNoted = await this.records.storeSettled()
      this.nextNetworkPostRetryAt = isNoted ? null : this.surroundings.now() + FURTHER_RETRY_MS
      return
    }
    let part: UserEvent | undefined
    let rest: UserEvent | undefined
    this.isSendingUpdatesToServer = true
    try {
      const made = this.listEvents([...updates, ...listUndone(queued.slice(updates.length))])
      const needsServer = made.some(
        (it) => dependsOnServer(it) || this.leftAlone.concerns(it) || mayBeOvertaken(it),
      )
      const server = needsServer ? await this.pullState() : undefined
      const waiting = server ? await this.takeNewTagNames(made, server) : made
      updates = updates.slice(0, server && countSendable(waiting, server.state))
      const events = waiting.slice(0, updates.length)
      ;[part, rest] = this.oversized.split(events)
      const sentEvents = part ? [part] : events
      await this.send(sentEvents, server, waiting)
      await this.oversized.onSent(sentEvents, rest)
      if (rest) {
        await this.records.putUpdates([withEvent(updates[0]!, rest)], 0)
      } else {
        this.surroundings.emit(
          BackgroundPortalEvent.UpdatesSent,
          updates.map(({ id }) => id),
        )
        await this.records.noteAsSent(updates)
        const sent = made.slice(0, updates.length)
        const { reversal, renamings } = await this.readSentTagChanges()
        reversal.unshift(...reverseTagChanges(sent))
        renamings.push(...sent.flatMap((it) => readRenaming(it) ?? []))
      }
      this.isSendingUpdatesToServer = false
      this.nextNetworkPostRetryAt = null
    } catch (error) {
      const status = getResponseStatus(error)
      this.onServerUpdateRequestError(error)
      if (status === 413 && (await this.oversized.onRefused(updates, part, rest))) {
        this.nextNetworkPostRetryAt = null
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

  private listEvents(updates: StoredUpdate[]): UserEvent[] {
    return (
      updates
        .flatMap(({ update }) => update.eventForServer ?? [])
        .map(guardOldEvent)
        .map(sendMembers)
        // Others may have gone on since with what an ended run has left.
        .map((it) => (it.timestamp < this.startedAt ? { madeAt: it.timestamp, ...it } : it))
    )
  }

  /** The events as they would be, had this device heard of the tags that others have renamed. */
  private async takeNewTagNames(events: UserEvent[], { documents }: Server): Promise<UserEvent[]> {
    const changed = await this.records.findStored(Object.keys(documents))
    if (changed.length === 0) {
      return events
    }
    const queued = this.listEvents(await this.getQueuedUpdatesForServer())
    const unsent = reverseTagChanges(queued)
    const { reversal: sentReversal, renamings, lostKeys } = await this.readSentTagChanges()
    const reversal = [...unsent, ...sentReversal]
    const known = takeTagsBack(changed, reversal)
    const sent = takeTagsBack(changed, unsent)
    // The server may have those that are queued, too, and only its answer was lost.
    const ownRenamings = [...renamings, ...queued.flatMap((it) => readRenaming(it) ?? [])]
    const newNames = new Map<string, string>()
    for (const key of listLostTags(known, documents)) {
      const tagged = takeTagsBack(await this.records.findTagged(key), reversal)
      // Where this device has put the tag itself since, the server has it by the new name, too.
      const ofChanged = mapValues(sent, ({ tags }, id) => ({
        tags: { ...pickBy(tags, (_, it) => it === key), ...known[id]?.tags },
      }))
      const newName = findNewTagName(key, { ...tagged, ...known, ...ofChanged }, documents)
      // Its own renaming is no news to this device, which may have gone back to the old name since.
      const isOwn = newName && listLaterKeys(key, ownRenamings).includes(newName.toLowerCase())
      if (newName && (!isOwn || lostKeys.has(key))) {
        lostKeys.add(key)
        newNames.set(key, newName)
      }
    }
    const own = takeRenamingsBack(changed, queued)
    return events.map((it) => renameInEvent(it, { newNames, known, own, server: documents }))
  }

  private async readSentTagChanges(): Promise<SentTagChanges> {
    const pulledAt = (await this.records.readLastFetch())?.time_of_last_fetch
    if (!this.sentTagChanges || this.sentTagChanges.pulledAt !== pulledAt) {
      this.sentTagChanges = { pulledAt, reversal: [], renamings: [], lostKeys: new Set() }
    }
    return this.sentTagChanges
  }

  private async listSendable(): Promise<StoredUpdate[]> {
    return this.records.cachedUpdatesStats.serverUpdates <= this.oversized.count
      ? []
      : (await this.getQueuedUpdatesForServer()).filter((it) => !this.oversized.isSetAside(it))
  }

  private countForRequest(queued: StoredUpdate[]): number {
    const firstAlone = queued.findIndex(
      ({ update: { eventForServer, wasRefused } }) => wasRefused || eventForServer?.listChange,
    )
    return Math.min(
      getNumUpdatesToSendToServerInSingleRequest(queued.map(({ update }) => update)),
      this.oversized.maxUpdatesPerRequest,
      firstAlone < 0 ? queued.length : Math.max(1, firstAlone),
    )
  }

  /** `pulled` is there where it matters; `waiting`: the events, and those that wait behind them. */
  private async send(
    events: UserEvent[],
    pulled: Server | undefined,
    waiting: UserEvent[],
  ): Promise<void> {
    if (!pulled) {
      await this.postEvents(events)
      return
    }
    const touchedIds = events.flatMap(getPatch).flatMap((it) => getDocumentId(it) ?? [])
    const touched = listHighlights(pick(pulled.documents, touchedIds))
    const server = new ServerState(pulled.state, await this.records.findNeighbours(touched))
    const ids = Object.keys(server.documents)
    const known = {
      deletedCopies: await this.records.findDeletedCopies(ids),
      deletions: await this.records.findDeletions(ids),
      deletedSincePull: await this.records.readDeletedSincePull(),
      readElsewhere: this.readElsewhere,
    }
    // Notes that another device has deleted with their document are listed until they go by themselves.
    const listedNotes = Object.values(server.documents).flatMap(({ category, children = [] }) =>
      category === Category.Highlight ? children : [],
    )
    const loadedAt = await this.records.readLibraryLoadedAt()
    const remainingEvents: UserEvent[] = []
    const fittedEvents = events.map((event, index) => {
      const { deletions } = known
      const held = {
        ...known,
        deletedCopies: { ...known.deletedCopies, ...readDeleted(event) },
        deletions: event.timestamp <= loadedAt ? leaveOutNews(deletions, event) : deletions,
        later: waiting.slice(index + 1),
      }
      this.leftAlone.note(event, server, held)
      const wasTried = !this.untriedIds.has(event.id)
      const remaining = this.undoneBeforeSent.leaveOut(event, server, { ...held, wasTried })
      remainingEvents.push(remaining)
      return fitToServer(this.leftAlone.limitUndo(remaining, server), server, held)
    })
    const patch = fittedEvents.flatMap(getPatch)
    const deletedIds = patch
      .flatMap((it) => getRemovedId(it) ?? [])
      .filter((id) => !server.documents[id]?.deleted_at || listedNotes.includes(id))
    if (deletedIds.length > 0) {
      // Before the request: the app may be killed before it pulls again.
      await this.records.addDeletedSincePull(deletedIds)
    }
    const appliedBefore = await this.postEvents(fittedEvents)
    if (events.some((it) => getPatch(it).some(getRemovedId) || this.leftAlone.concerns(it))) {
      // What stays comes back to this device. And only a pull that comes soon can tell what was on its way then
      // from what came later.
      this.pullSoon()
    }
    if (remainingEvents[0]!.listChange) {
      await this.confirmListChange(remainingEvents[0]!)
    }
    // One that was changed once more is confirmed with that: it may be shorter again.
    const isChangedAgain = (event: UserEvent, index: number) =>
      intersection(listExtended(event), waiting.slice(index + 1).flatMap(listExtended)).length > 0
    await this.confirmExtensions(remainingEvents.filter((it, at) => !isChangedAgain(it, at)))
    await this.confirmEdits(fittedEvents)
    // The query of a folder follows the folder, and so was not sent as it was written.
    await this.confirmMerges(
      events.filter(({ id, listChange }) => !listChange && !appliedBefore.includes(id)),
    )
  }

  /** The server passes a change of a list over, without a word, where another device got in between. */
  private async confirmListChange(event: UserEvent): Promise<void> {
    const missing = fitToServer(withPatch({ ...event, id: ulid() }, []), await this.pullState())
    if (getPatch(missing).length > 0) {
      await this.postEvents([missing])
    }
  }

  /** Another device may have extended the same highlight while a text for it was on its way. */
  private async confirmExtensions(events: UserEvent[]): Promise<void> {
    let sent = events.filter((event) => listExtended(event).length > 0)
    for (let attempt = 0; sent.length > 0 && attempt < MAX_MERGES; attempt++) {
      const server = await this.pullState()
      sent = findPassedOver(sent, server.documents)
      if (sent.length > 0) {
        await this.postEvents(sent.map((event) => fitToServer({ ...event, id: ulid() }, server)))
      }
    }
  }

  /**
   * Another device may have deleted a highlight while a tag or a text for it was on its way, or a post that was
   * saved from the feed.
   */
  private async confirmEdits(events: UserEvent[]): Promise<void> {
    const patch = events.flatMap(getPatch)
    const editedIds = uniq(patch.flatMap((it) => getEditedId(it) ?? []))
    // What this device has deleted since is not to come back.
    const savedIds = Object.keys(await this.records.findDocuments(events.flatMap(listSavedIds)))
    const highlightIds = editedIds.length > 0 ? await this.records.findHighlightIds(editedIds) : []
    if (highlightIds.length === 0 && savedIds.length === 0) {
      return
    }
    const edits = patch.filter((it) => highlightIds.includes(getEditedId(it) ?? ''))
    const server = await this.pullState()
    const forwardPatch = [...keepSaved(savedIds, server.state), ...repeatEdits(edits, server)]
    if (forwardPatch.length > 0) {
      const dataUpdates = { forwardPatch, reversePatch: [] }
      await this.postEvents([
        createUserEvent({ eventName: LOST_LINKS_RESTORED_EVENT_NAME, dataUpdates }),
      ])
    }
  }

  /** The server passes a merged value over where another device was faster. */
  private async confirmMerges(events: UserEvent[]): Promise<void> {
    const merged = events.flatMap(getPatch).filter(isMerged)
    for (let attempt = 0; merged.length > 0 && attempt < MAX_MERGES; attempt++) {
      const { state } = await this.pullState()
      if (merged.some(({ path, value }) => !isEqual(value, getValueAt(state, path)))) {
        // What others have written to it is to be seen here, too.
        this.pullSoon()
      }
      const documents = await this.records.findDocuments(
        merged.flatMap((it) => getDocumentId(it) ?? []),
      )
      const forwardPatch = mergeValues(events, state, { documents })
      if (forwardPatch.length === 0) {
        return
      }
      const dataUpdates = { forwardPatch, reversePatch: [] }
      await this.postEvents([
        createUserEvent({ eventName: LOST_LINKS_RESTORED_EVENT_NAME, dataUpdates }),
      ])
    }
  }

  /** Gives the ids of those that the server had taken before, when its answer was lost. */
  private postEvents(events: UserEvent[]): Promise<string[]> {
    const { surroundings } = this
    for (const { id } of events) {
      this.untriedIds.delete(id)
    }
    const url = `${surroundings.getServerBaseUrl()}/ombrel/api/state/update/`
    return withTimeLimit(surroundings.requestTimeLimitMs, async (signal) => {
      const response = await surroundings.requestWithAuth(url, {
        method: 'POST',
        credentials: 'include',
        mode: 'cors',
        signal,
        body: JSON.stringify({
          events: this.oversized.shorten(events).map(({ madeAt: _, ...event }) => event),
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
      // The changes have arrived, whatever becomes of the rest of the answer.
      const { appliedBefore = [], isReadingPosts }: PushAnswer = await response
        .json()
        .catch(() => ({}))
      if (isReadingPosts) {
        this.pullSoon()
        this.pullLateNews()
      }
      return appliedBefore
    })
  }
}
