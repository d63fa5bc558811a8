import { chunk, compact, keyBy, partition, sortBy, union } from 'lodash-es'
import type { Database } from '#/database/database'
import { getStorage } from '#/database/live/storedQueries'
import { makeDocsWithTagNameQuery } from '#/filters-compiler/selectors'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeLogger } from '#/foundations/logger'
import type { PersistentUpdate, StateFetchMeta } from '#/foundations/stateTypes'
import { captureMessage } from '#/platform/crashReporter'
import type { Deletions } from '#/syncing/background/twoDevices/findUnseen'
import { keepTimestampsAfter } from '#/syncing/eventClock'

const logger = makeLogger('stateSyncing')

const ROWS_PER_READ = 1000
const DOCUMENTS_PER_WRITE = 100

/** Not yet accepted by the server, or waiting to be merged into the cached state. */
export type SentToServer = 0 | 1

export interface UpdateRow {
  id: string
  sentToServer: SentToServer
  /** A `PersistentUpdate` as JSON. */
  value: string
}

export interface StoredUpdate {
  id: string
  update: PersistentUpdate
}

type KeyValueId = 'deletedSincePull' | 'libraryLoadedAt' | 'persistentStateBlob2' | 'stateFetchMeta'

/** The record is there, but nothing can be made of it, now or later. */
export class UnreadableRecordError extends Error {}

/** The records that the syncer keeps of its own. Their writes make no user events. */
export class SyncingRecords {
  /** Kept in memory, so that an idle syncer never reads the table. */
  readonly cachedUpdatesStats = {
    /** Updates that wait for the server. */
    serverUpdates: 0,
    /** Updates, and their operations, that the cached state lacks. */
    updates: 0,
    patches: 0,
  }

  /**
   * What was sent or given up while the device was too full to write that down: the rows that it will
   * have, or null for none. Until then those that are stored don't count.
   */
  private readonly settled = new Map<string, StoredUpdate | null>()

  constructor(private readonly database: Database) {}

  get isReady(): boolean {
    return this.database.isInitialized()
  }

  /** Also those that the device holds as deleted. */
  findStored(documentIds: string[]) {
    const storage = getStorage(this.database.getInstance().collections.documents!)
    return storage.findDocumentsById(documentIds, true)
  }

  findTagged(tagKey: string): Promise<Document[]> {
    return this.database.collections.documents.find(makeDocsWithTagNameQuery(tagKey))
  }

  async findDeletions(documentIds: string[]): Promise<Deletions> {
    const stored = await this.findStored(documentIds)
    return new Map(stored.map(({ id, _deleted, parent }) => [id, { isDeleted: _deleted, parent }]))
  }

  async findDocuments(ids: string[]): Promise<Record<string, Document>> {
    return keyBy(await this.database.collections.documents.findByIds<Document>(union(ids)), 'id')
  }

  async findDeletedCopies(documentIds: string[]): Promise<Record<string, Document>> {
    const selector = { id: { $in: documentIds }, _deleted: true }
    const copies: Document[] = await this.database.collections.documents.find({ selector })
    return keyBy(copies.map(removeNonSyncingProperties), 'id')
  }

  /** Those that live on the device. */
  findHighlightIds(documentIds: string[]): Promise<string[]> {
    const selector = { id: { $in: documentIds }, category: Category.Highlight }
    return this.database.collections.documents.findIds({ selector })
  }

  /** All highlights of the documents that these ones belong to. */
  async findNeighbours(highlights: Document[]): Promise<Record<string, Document>> {
    const documentIds = union(highlights.flatMap(({ parent }) => parent ?? []))
    const selector = { parent: { $in: documentIds }, category: Category.Highlight }
    return keyBy(await this.database.collections.documents.find<Document>({ selector }), 'id')
  }

  async storeAsDeleted(documents: Document[]): Promise<void> {
    for (const batch of chunk(documents, DOCUMENTS_PER_WRITE)) {
      await this.database.collections.documents.bulkUpsert(
        batch.map((document) => ({ ...document, _deleted: true })),
        { eventName: 'deleted-documents-stored', dangerouslySkipSideEffects: true },
      )
    }
  }

  private get updateCollection() {
    return this.database.collections.state_syncing_updates
  }

  private get keyValueCollection() {
    return this.database.collections.state_syncing_key_value_pairs
  }

  /** In the order of their ids, a page at a time. */
  async getAllUpdatesFromDisk(sentToServer: SentToServer): Promise<UpdateRow[]> {
    const rows: UpdateRow[] = []
    for (;;) {
      const lastId = rows.at(-1)?.id ?? ''
      const page = await this.updateCollection.find({
        selector: { id: { $gt: lastId }, sentToServer },
        sort: [{ id: 'asc' }],
        limit: ROWS_PER_READ,
      })
      rows.push(...page)
      if (page.length < ROWS_PER_READ) {
        return rows
      }
    }
  }

  /** Oldest first. A row that can't be read is reported and removed: it would block all others. */
  async readUpdates(sentToServer: SentToServer): Promise<StoredUpdate[]> {
    const rows = await this.getAllUpdatesFromDisk(sentToServer)
    const parsed = rows
      .filter(({ id }) => !this.isSettled(id))
      .map(({ id, value }) => ({ id, update: parseUpdate(value) }))
    const [readable, unreadable] = partition(
      parsed,
      (row): row is StoredUpdate => row.update !== null,
    )
    if (unreadable.length > 0) {
      const ids = unreadable.map(({ id }) => id)
      logger.error('Stored updates cannot be read, removing them', { ids })
      captureMessage('Stored updates cannot be read, removing them', { ids, sentToServer })
      await this.giveUp(ids)
    }
    if (sentToServer === 1) {
      readable.push(...compact([...this.settled.values()]))
    }
    for (const { update } of readable) {
      // The clock may have been set back since the start in which it was made.
      keepTimestampsAfter(update.timestamp)
    }
    return sortByAge(readable)
  }

  async countQueuedUpdates(): Promise<number> {
    const { cachedUpdatesStats } = this
    cachedUpdatesStats.serverUpdates = await this.updateCollection.count({
      selector: { sentToServer: 0, id: { $nin: [...this.settled.keys()] } },
    })
    return cachedUpdatesStats.serverUpdates
  }

  async putUpdates(updates: StoredUpdate[], sentToServer: SentToServer): Promise<void> {
    await this.updateCollection.bulkUpsert(
      updates.map(({ id, update }) => ({ id, sentToServer, value: JSON.stringify(update) })),
      { eventName: 'state-syncing-updates-stored' },
    )
  }

  async deleteUpdates(ids: string[]): Promise<void> {
    for (let start = 0; start < ids.length; start += ROWS_PER_READ) {
      await this.updateCollection.deleteByIds(ids.slice(start, start + ROWS_PER_READ), {
        eventName: 'state-syncing-updates-deleted',
      })
    }
  }

  async noteAsSent(updates: StoredUpdate[]): Promise<void> {
    for (const { id, update } of updates) {
      const { eventForServer: _, ...rest } = update
      // The others wait to be merged into the cached state.
      this.settled.set(id, isDocumentUpdate(update) ? null : { id, update: rest })
    }
    this.cachedUpdatesStats.serverUpdates -= updates.length
    await this.storeSettled()
  }

  async giveUp(ids: string[]): Promise<void> {
    for (const id of ids) {
      this.settled.set(id, null)
    }
    await this.storeSettled()
  }

  async giveUpSent(): Promise<void> {
    const rows = await this.getAllUpdatesFromDisk(1)
    await this.giveUp([...this.settled.keys(), ...rows.map(({ id }) => id)])
  }

  isSettled(id: string): boolean {
    return this.settled.has(id)
  }

  /** False when it has to be tried again. */
  async storeSettled(): Promise<boolean> {
    const settled = [...this.settled]
    if (settled.length === 0) {
      return true
    }
    try {
      await Promise.all([
        this.deleteUpdates(settled.flatMap(([id, row]) => (row ? [] : [id]))),
        this.putUpdates(compact(settled.map(([, row]) => row)), 1),
      ])
    } catch (error) {
      logger.warn('Could not note what was sent', { error: String(error) })
      return false
    }
    for (const [id] of settled) {
      this.settled.delete(id)
    }
    return true
  }

  /** Counts an update that the cached state lacks. */
  countForMerge({ patch }: PersistentUpdate): void {
    this.cachedUpdatesStats.updates += 1
    this.cachedUpdatesStats.patches += patch.length
  }

  async _getKeyValuePairFromDatabaseById<Value>(id: KeyValueId): Promise<Value | null> {
    const row = await this.keyValueCollection.findOne(id)
    if (!row) {
      return null
    }
    if (!row.value) {
      throw new UnreadableRecordError('!queryResult.value')
    }
    try {
      return JSON.parse(row.value)
    } catch {
      throw new UnreadableRecordError(`The record "${id}" is no JSON`)
    }
  }

  /** Null when it is not known: nothing has been pulled, or the record can't be read. */
  readLastFetch(): Promise<StateFetchMeta | null> {
    return this._getKeyValuePairFromDatabaseById<StateFetchMeta>('stateFetchMeta').catch(() => null)
  }

  /** Who made a change before that knew an older library. */
  async readLibraryLoadedAt(): Promise<number> {
    return (await this._getKeyValuePairFromDatabaseById<number>('libraryLoadedAt')) ?? 0
  }

  async setKeyValuePairs(values: Partial<Record<KeyValueId, unknown>>): Promise<void> {
    await this.keyValueCollection.bulkUpsert(
      Object.entries(values).map(([id, value]) => ({ id, value: JSON.stringify(value) })),
      { eventName: 'state-syncing-key-values-stored' },
    )
  }

  async deleteKeyValuePair(id: KeyValueId): Promise<void> {
    await this.keyValueCollection.deleteByIds([id], {
      eventName: 'state-syncing-key-values-deleted',
    })
  }

  /** What pushes have deleted on the server since the last pull; other devices may have got in between. */
  async readDeletedSincePull(): Promise<string[]> {
    return (await this._getKeyValuePairFromDatabaseById<string[]>('deletedSincePull')) ?? []
  }

  async addDeletedSincePull(ids: string[]): Promise<void> {
    await this.setKeyValuePairs({
      deletedSincePull: union(await this.readDeletedSincePull(), ids),
    })
  }

  /** Both collections as they are stored. */
  async getAll() {
    return {
      state_syncing_key_value_pairs: await this.keyValueCollection.findAll(),
      state_syncing_updates: await this.updateCollection.findAll(),
    }
  }
}

/** Ids tell the order within a millisecond; only their letter case depends on who made them. */
export const sortByAge = (updates: StoredUpdate[]): StoredUpdate[] =>
  sortBy(updates, [({ update }) => update.timestamp, ({ id }) => id.toLowerCase()])

/** Null for a text that is no update. */
export function parseUpdate(value: string): PersistentUpdate | null {
  try {
    const update = JSON.parse(value)
    return Array.isArray(update?.patch) ? update : null
  } catch {
    return null
  }
}

/**
 * Documents are stored apart: an update that concerns them alone never touches the cached state, and
 * is not kept once it was sent or applied.
 */
export function isDocumentUpdate({ patch }: PersistentUpdate): boolean {
  const [documentOperations, otherOperations] = partition(patch, ({ path }) =>
    path.startsWith('/documents/'),
  )
  if (documentOperations.length > 0 && otherOperations.length > 0) {
    logger.error(
      'Syncing is trying to filter a PersistentUpdate with doc and non-doc operations -- this will break syncing!!',
    )
  }
  return otherOperations.length === 0
}
