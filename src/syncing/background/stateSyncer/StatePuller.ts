import { compare } from 'fast-json-patch'
import { isEqual, isPlainObject, omit, pickBy, union } from 'lodash-es'
import { leaveOutMisfits } from '#/database/schemas/leaveOutMisfits'
import { accountWork } from '#/foundations/accountWork'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { HttpError } from '#/foundations/network/httpError'
import { withTimeLimit } from '#/foundations/network/withTimeLimit'
import { serverClock } from '#/foundations/serverClock'
import type {
  JsonPatchOperation,
  PersistentState,
  PersistentStateWithDocuments,
  PersistentUpdate,
  StateFetchMeta,
} from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { applyWhatFits } from '#/syncing/background/stateSyncer/applyWhatFits'
import { IS_CHUNKING_SUPPORTED, SCHEMA_VERSION } from '#/syncing/background/stateSyncer/protocol'
import { getResponseStatus } from '#/syncing/background/stateSyncer/responseStatus'
import {
  isDocumentUpdate,
  type StoredUpdate,
  type SyncingRecords,
} from '#/syncing/background/stateSyncer/SyncingRecords'
import type { Surroundings } from '#/syncing/background/stateSyncer/surroundings'
import {
  type Comparison,
  findCorrection,
  listHighlights,
} from '#/syncing/background/twoDevices/findCorrection'
import { listDoubtfulChildren } from '#/syncing/background/twoDevices/findLostLinks'
import { listDeletedRecords } from '#/syncing/background/twoDevices/listDeletedRecords'
import { takeTimestamp } from '#/syncing/eventClock'
import { normalisePersistentState } from '#/syncing/normalisePersistentState'

/** One page of the state endpoint. Only the first page's state and `meta` count. */
type StatePage = PersistentState & {
  documents: Record<string, Document>
  meta?: StateFetchMeta
}

type FetchTime = StateFetchMeta['time_of_last_fetch'] | undefined

interface Pages {
  state: PersistentStateWithDocuments
  count: number
}

type OnPage = (page: StatePage, hasMore: boolean, pageIndex: number) => unknown

const CHANGED_AFTER = 'filter[updated_at][gt]'
const MIN_INTERVAL_MS = 1000
const MAX_INTERVAL_MS = 10_000
/** Some sites answer the server only after a while, or for one feed after another. */
const PULLS_FOR_LATE_NEWS_MS = [10_000, 20_000, 30_000, 45_000, 60_000, 90_000, 120_000]
/** While the server still reads articles, one after another. */
const READING_INTERVAL_MS = 20_000
const SLOW_ANSWER_MS = 5000
const LONG_SILENCE_MS = 30_000
const TOO_MANY_REQUESTS = 429
/** Before a page of a whole library is asked for again: with a new start, those that have come would go. */
const PAGE_PAUSES_MS = [1000, 2000, 4000, 8000, 15_000, 30_000]
/** Nothing is lost with the first page, and who has no connection is to hear of it soon. */
const PAUSES_FOR_FIRST_PAGE = 2
/** Another device may have got in between; what the server doesn't take is not sent for ever. */
const MAX_EQUAL_CORRECTIONS = 3

/**
 * Reads the state from the server, which has the last word on it, and hands what differs from the
 * device's to the foreground.
 */
export class StatePuller {
  /** Pulls happen only until then, or once later where none was possible by then. */
  consumeServerToForegroundUpdatesUntilTime = 0
  isPullOwed = false
  lastServerToForegroundUpdateThisSession = 0
  /** Longer after each pull that fails, until one succeeds or somebody asks for news. */
  private intervalMs = MIN_INTERVAL_MS
  serverToForegroundUpdateQueue: PersistentUpdate[] = []
  lastStateFetchMeta: StateFetchMeta | null = null
  private latePulls: ReturnType<typeof setTimeout>[] = []
  /** For who asks anew: after a change of networks, no answer comes to a request for news that is under way. */
  giveUpSilentRequest = () => {}
  /** Between applying changes and having them on record. */
  isCommittingServerChangesToCache = false
  /** What has changed since the last pull that was taken over. Each push needs it too. */
  private news?: { since: FetchTime; until: FetchTime; documents: Record<string, Document> }
  private lastCorrection: JsonPatchOperation[][] = []
  private equalCorrections = 0

  constructor(
    private readonly records: SyncingRecords,
    private readonly surroundings: Surroundings,
    private readonly countQueuedUpdates: () => Promise<number>,
    private readonly addRefusedChanges: (state: PersistentStateWithDocuments) => void,
    private readonly queueCorrection: (patches: JsonPatchOperation[][]) => Promise<void>,
    private readonly onSyncingError: (error: unknown, message: string, extra: object) => void,
  ) {}

  /** Windows are only ever extended. */
  syncServerStateForNext(seconds: number): void {
    this.isPullOwed = true
    this.intervalMs = MIN_INTERVAL_MS
    this.consumeServerToForegroundUpdatesUntilTime = Math.max(
      this.consumeServerToForegroundUpdatesUntilTime,
      this.surroundings.now() + seconds * 1000,
    )
  }

  /** For what the server has been asked to fetch. */
  pullLateNews(): void {
    this.latePulls.forEach(clearTimeout)
    this.latePulls = PULLS_FOR_LATE_NEWS_MS.map((delayMs) =>
      setTimeout(() => this.syncServerStateForNext(0), delayMs),
    )
  }

  /** Everything, or with `incremental` only the documents that changed since the last pull. */
  async pullLatestStateFromCloud(
    incremental = false,
    onPage?: OnPage,
  ): Promise<PersistentStateWithDocuments> {
    return normalisePersistentState(await this.pullUncheckedState(incremental, onPage))
  }

  /** As the server holds it, with whatever is malformed: for making patches, not for showing. */
  async pullUncheckedState(
    incremental: boolean,
    onPage?: OnPage,
  ): Promise<PersistentStateWithDocuments> {
    if (!incremental) {
      return (await this.pullPages(undefined, onPage)).state
    }
    const askedAt = this.surroundings.now()
    const { state, count } = await this.pullNews()
    const isOutdated = count > 1 || this.surroundings.now() - askedAt > SLOW_ANSWER_MS
    // Somebody may have changed something since the first page was read.
    return isOutdated ? (await this.pullNews()).state : state
  }

  private async pullNews(): Promise<Pages> {
    const lastFetch =
      await this.records._getKeyValuePairFromDatabaseById<StateFetchMeta>('stateFetchMeta')
    const since = lastFetch?.time_of_last_fetch
    const known = this.news?.since === since ? this.news : undefined
    const { state, count } = await this.pullPages(known?.until ?? since)
    const documents = { ...known?.documents, ...state.documents }
    this.news = { since, until: this.lastStateFetchMeta!.time_of_last_fetch, documents }
    return { state: { ...state, documents: { ...documents } }, count }
  }

  private async pullPages(changedAfter: FetchTime, onPage: OnPage = () => {}): Promise<Pages> {
    const query = new URLSearchParams({
      schemaVersion: String(SCHEMA_VERSION),
      isChunkingSupported: String(IS_CHUNKING_SUPPORTED),
      ...(changedAfter && { [CHANGED_AFTER]: String(changedAfter) }),
    })
    // News that didn't come are asked for again by the loop.
    const pauses = changedAfter ? [] : PAGE_PAUSES_MS
    const firstPage = await this.fetchPage(query, pauses.slice(0, PAUSES_FOR_FIRST_PAGE))
    let nextStartId = firstPage.meta?.pagination_next_start_id
    await onPage(firstPage, Boolean(nextStartId), 0)
    let count = 1
    for (; nextStartId; count++) {
      query.set('pagination_start_id', nextStartId)
      const page = await this.fetchPage(query, pauses)
      nextStartId = page.meta?.pagination_next_start_id
      Object.assign(firstPage.documents, page.documents)
      await onPage(page, Boolean(nextStartId), count)
    }

    const { meta, ...state } = firstPage
    if (!meta) {
      throw new Error('fetch state returned no meta')
    }
    this.lastStateFetchMeta = meta
    serverClock.set(meta.time_of_last_fetch)
    return { state, count }
  }

  private async fetchPage(
    query: URLSearchParams,
    [pauseMs, ...laterPauses]: number[],
  ): Promise<StatePage> {
    const { now } = this.surroundings
    const askedAt = now()
    let hasBegun = false
    try {
      // A phone may take an answer that broke off with the account for a whole one.
      return await accountWork.run(() =>
        this._fetchServerState(query, () => {
          hasBegun = true
        }),
      )
    } catch (error) {
      const status = getResponseStatus(error) ?? 500
      const isRefused = status < 500 && status !== TOO_MANY_REQUESTS
      // Who waits for the first page is to hear soon that nothing answers.
      const isSilent =
        !hasBegun && !query.has('pagination_start_id') && now() - askedAt > LONG_SILENCE_MS
      if (!pauseMs || isRefused || isSilent) {
        throw error
      }
    }
    await accountWork.run(() => this.surroundings.wait(pauseMs))
    return this.fetchPage(query, laterPauses)
  }

  async _fetchServerState(query: URLSearchParams, onBegun = () => {}): Promise<StatePage> {
    const { surroundings } = this
    const { now, requestTimeLimitMs } = surroundings
    const askedAt = now()
    const page = await withTimeLimit(requestTimeLimitMs, async (signal, end, allow) => {
      this.giveUpSilentRequest = () => {
        if (query.has(CHANGED_AFTER) && now() - askedAt > SLOW_ANSWER_MS) {
          allow(0)
        }
      }
      const response = await surroundings.requestWithAuth(
        `${surroundings.getServerBaseUrl()}/ombrel/api/state/?${query}`,
        { method: 'GET', credentials: 'include', mode: 'cors', signal },
      )
      this.giveUpSilentRequest = () => {}
      // On a slow line most of the time goes by from here on.
      allow(requestTimeLimitMs)
      onBegun()
      if (!response.ok) {
        const error = new HttpError(response)
        await error.getReasonFromJson()
        throw error
      }
      const answer: StatePage = await response.json()
      end()
      return answer
    })
    page.documents = pickBy(page.documents, isPlainObject)
    for (const document of Object.values(page.documents)) {
      leaveOutMisfits(removeNonSyncingProperties(document))
    }
    return page
  }

  /** One pull, when it is time for one. */
  async consumeServerToForegroundUpdates(): Promise<void> {
    const now = this.surroundings.now()
    // The last pull lies ahead when the clock was set back.
    const sinceLastPull = Math.abs(now - this.lastServerToForegroundUpdateThisSession)
    const isArticleExpected =
      this.lastStateFetchMeta?.is_reading_posts === true && sinceLastPull > READING_INTERVAL_MS
    if (
      sinceLastPull < this.intervalMs ||
      (now > this.consumeServerToForegroundUpdatesUntilTime &&
        !this.isPullOwed &&
        !isArticleExpected) ||
      (await this.countQueuedUpdates()) > 0
    ) {
      return
    }

    this.isPullOwed = false
    const server = await this.pullLatestStateFromCloud(true).catch((error) => {
      this.isPullOwed = true
      this.lastServerToForegroundUpdateThisSession = this.surroundings.now()
      this.intervalMs = Math.min(2 * this.intervalMs, MAX_INTERVAL_MS)
      throw error
    })
    this.intervalMs = MIN_INTERVAL_MS
    const local = await this.surroundings.foreground.getCurrentPersistentStateWithDocuments(
      Object.keys(server.documents),
    )
    if (!local?.documents) {
      return
    }
    this.addRefusedChanges(server)
    const comparison = await this.compareDocuments(local.documents, server)
    this.lastServerToForegroundUpdateThisSession = this.surroundings.now()
    if ((await this.countQueuedUpdates()) > 0) {
      // The answer is older than what the user did meanwhile, and so would a correction be.
      this.isPullOwed = true
      return
    }
    const correction = findCorrection(comparison)
    this.equalCorrections = isEqual(correction, this.lastCorrection) ? this.equalCorrections + 1 : 1
    this.lastCorrection = correction
    if (correction.length > 0 && this.equalCorrections <= MAX_EQUAL_CORRECTIONS) {
      await this.queueCorrection(correction)
      // These documents come again, with the correction, once it was sent.
      return
    }
    if (comparison.deletedSincePull.length > 0) {
      await this.records.deleteKeyValuePair('deletedSincePull')
    }
    // First: a stale copy that is only marked as deleted would pass for one that this device deleted.
    await this.records.storeAsDeleted(listDeletedRecords(comparison))
    const updates = this.findDifferences(local, server)
    if (updates.length === 0) {
      // Without this, every later pull would bring the same documents again, and ever more.
      await this.noteNewsAsKnown()
      return
    }
    this.serverToForegroundUpdateQueue.push(...updates)
    await this.surroundings.foreground.setAreServerChangesBeingAppliedToForeground(true)
    await this.applyServerChangesToForeground()
    await this.surroundings.foreground.setAreServerChangesBeingAppliedToForeground(false)
  }

  private async compareDocuments(
    local: Comparison['local'],
    { documents: server, rssFeeds }: PersistentStateWithDocuments,
  ): Promise<Comparison> {
    const { records } = this
    const deletedIds = Object.keys(server).filter((id) => server[id]!.deleted_at && !local[id])
    const highlights = listHighlights(server)
    const doubtfulIds = listDoubtfulChildren(local, server)
    const deletions = await records.findDeletions(union(Object.keys(server), doubtfulIds))
    const ownerIds = doubtfulIds.flatMap((id) => deletions.get(id)?.parent ?? [])
    return {
      local: { ...(await records.findDocuments(ownerIds)), ...local },
      server,
      rssFeeds,
      deletedCopies: await records.findDeletedCopies(deletedIds),
      neighbours: await records.findNeighbours(highlights.filter(({ deleted_at }) => deleted_at)),
      trash: await records.findDeletedCopies(highlights.flatMap(({ parent }) => parent ?? [])),
      deletions,
      deletedSincePull: await records.readDeletedSincePull(),
    }
  }

  /** Documents and the rest go separately: only the rest is kept for the cached state. */
  private findDifferences(
    local: PersistentStateWithDocuments,
    server: PersistentStateWithDocuments,
  ): PersistentUpdate[] {
    const remainingDocuments = Object.fromEntries(
      Object.entries(server.documents).filter(([, document]) => !document.deleted_at),
    )
    const timestamp = takeTimestamp()
    const pairs: [object, object][] = [
      [{ documents: local.documents }, { documents: remainingDocuments }],
      [omit(local, 'documents'), omit(server, 'documents')],
    ]
    return pairs.flatMap(([from, to]) => {
      const reverse = compare(to, from) as JsonPatchOperation[]
      // Tried on the copy first: one that the device can't take would hold up all others, at each pull.
      const patch = applyWhatFits(from, compare(from, to) as JsonPatchOperation[])
      return patch.length > 0 ? [{ patch, reverse, timestamp }] : []
    })
  }

  async applyServerChangesToForeground(): Promise<void> {
    const updates = this.serverToForegroundUpdateQueue
    if (updates.length === 0 || !this.records.isReady) {
      return
    }
    try {
      if ((await this.countQueuedUpdates()) > 0) {
        // The user has changed something meanwhile. These changes come again after it was sent.
        this.isPullOwed = true
        return
      }
      // Made now, so that the changes count as older than what the user does from here on.
      const storedUpdates = updates.map((update) => ({ id: ulid().toLowerCase(), update }))
      try {
        await this.surroundings.foreground.onBackgroundStateUpdates(updates)
      } catch (error) {
        this.onSyncingError(
          error,
          'Error applying server -> foreground update. Pulling from server to try again...',
          { operationCounts: updates.map(({ patch }) => patch.length) },
        )
        return
      }
      this.isCommittingServerChangesToCache = true
      await this.commitToCache(storedUpdates)
      if (this.lastStateFetchMeta?.documents_checksum) {
        await this.surroundings.foreground.runForegroundStateChecksum(
          this.lastStateFetchMeta.documents_checksum,
        )
      }
    } finally {
      // Applied once more, patches of lists would double their entries.
      this.serverToForegroundUpdateQueue = []
      this.isCommittingServerChangesToCache = false
    }
  }

  private async commitToCache(updates: StoredUpdate[]): Promise<void> {
    const updatesToKeep = updates.filter(({ update }) => !isDocumentUpdate(update))
    await this.records.putUpdates(updatesToKeep, 1)
    for (const { update } of updatesToKeep) {
      this.records.countForMerge(update)
    }
    await this.noteNewsAsKnown()
  }

  private async noteNewsAsKnown(): Promise<void> {
    await this.records.setKeyValuePairs({ stateFetchMeta: this.lastStateFetchMeta })
    delete this.news
  }
}
