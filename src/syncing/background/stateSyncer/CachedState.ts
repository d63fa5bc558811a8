import { deepClone } from 'fast-json-patch'
import { omit } from 'lodash-es'
import type { PersistentState, PersistentUpdate } from '#/foundations/stateTypes'
import { applyPatchWithFallback } from '#/syncing/background/stateSyncer/applyPatchWithFallback'
import {
  isDocumentUpdate,
  type StoredUpdate,
  type SyncingRecords,
  sortByAge,
  UnreadableRecordError,
} from '#/syncing/background/stateSyncer/SyncingRecords'
import { normalisePersistentState } from '#/syncing/normalisePersistentState'

/**
 * The cached state as it is stored. `mergedUpdateIds` names the updates that it contains but whose
 * rows may still be there: the app can be killed before it has deleted them.
 */
type CachedBlob = PersistentState & { mergedUpdateIds?: string[] }

type OnSyncingError = (error: unknown, message: string, extra: object) => void

const MAX_UPDATES = 100
const MAX_OPERATIONS = 800

class ApplyingFailedError extends Error {}

/**
 * Keeps the state, documents excepted, so that the app opens without the network. The current state
 * is the cached one with all later updates on top; they are merged into it from time to time.
 */
export class CachedState {
  isMergingStateCache = false

  constructor(
    private readonly records: SyncingRecords,
    private readonly pullState: () => Promise<PersistentState>,
    private readonly onSyncingError: OnSyncingError,
  ) {}

  /** Null when there is none, or none that can be used: everything has to be downloaded then. */
  async getPersistentStateFromCache(): Promise<PersistentState | null> {
    try {
      const blob = await this.readBlob()
      if (!blob) {
        return null
      }
      const { state, mergedUpdateIds } = blob
      const storedUpdates = sortByAge([
        ...(await this.records.readUpdates(0)),
        ...(await this.records.readUpdates(1)),
      ])
      const updates = storedUpdates.flatMap(({ id, update }) =>
        mergedUpdateIds.has(id) || isDocumentUpdate(update) ? [] : [update],
      )
      this.records.cachedUpdatesStats.updates = updates.length
      this.records.cachedUpdatesStats.patches = updates.flatMap(({ patch }) => patch).length
      if (this.applyUpdatesToStateBlob(state, updates)) {
        return state
      }
    } catch (error) {
      if (!(error instanceof UnreadableRecordError)) {
        throw error
      }
      this.onSyncingError(error, 'The cached state cannot be read', {})
    }
    await this.records.deleteKeyValuePair('persistentStateBlob2')
    return null
  }

  /** What the server sent, with what it was not told yet on top. */
  async addQueuedUpdates(state: PersistentState): Promise<PersistentState> {
    const queuedUpdates = (await this.records.readUpdates(0)).map(({ update }) => update)
    const current = deepClone(state)
    return this.applyUpdatesToStateBlob(current, queuedUpdates) ? current : state
  }

  /** Changes the state in place; false when an update doesn't fit. */
  applyUpdatesToStateBlob(state: PersistentState, updates: PersistentUpdate[]): boolean {
    for (const { patch } of updates) {
      for (const operation of patch) {
        if (operation.path.startsWith('/documents/') || operation.op === 'test') {
          continue
        }
        try {
          applyPatchWithFallback(state, [deepClone(operation)])
        } catch (error) {
          this.onSyncingError(error, 'FAILED to apply cached updates to state blob', {
            currentOperation: omit(operation, 'value'),
          })
          return false
        }
      }
    }
    return true
  }

  async maybeMergeUpdatesIntoCachedState(): Promise<void> {
    const { updates, patches } = this.records.cachedUpdatesStats
    if (updates < MAX_UPDATES && patches < MAX_OPERATIONS) {
      return
    }
    this.isMergingStateCache = true
    try {
      await this.mergeUpdatesIntoCachedState()
    } catch (error) {
      if (!(error instanceof ApplyingFailedError)) {
        this.onSyncingError(error, 'Error in mergeUpdatesIntoCachedState', {})
      }
      await this.replaceByServerState()
    } finally {
      this.isMergingStateCache = false
    }
  }

  async mergeUpdatesIntoCachedState(): Promise<void> {
    const pushedUpdates = await this.records.readUpdates(1)
    const blob = await this.readBlob()
    if (!blob) {
      throw new Error('There is no cached state to merge updates into')
    }
    const { state, mergedUpdateIds } = blob
    const updates = pushedUpdates.flatMap(({ id, update }) =>
      mergedUpdateIds.has(id) ? [] : [update],
    )
    if (!this.applyUpdatesToStateBlob(state, updates)) {
      throw new ApplyingFailedError(
        'Failed to apply changes to cached state in mergeUpdatesIntoCachedState',
      )
    }
    await this.store(state, pushedUpdates)
    this.records.cachedUpdatesStats.updates = 0
    this.records.cachedUpdatesStats.patches = 0
  }

  /** The time of the last pull stays as it is: the documents of this one aren't written. */
  private async replaceByServerState(): Promise<void> {
    const state = omit(await this.pullState(), 'documents')
    await this.store(state, await this.records.getAllUpdatesFromDisk(1))
  }

  private async store(
    state: PersistentState,
    containedUpdates: Pick<StoredUpdate, 'id'>[],
  ): Promise<void> {
    const mergedUpdateIds = containedUpdates.map(({ id }) => id)
    const blob: CachedBlob = { ...omit(state, 'documents'), mergedUpdateIds }
    await this.records.setKeyValuePairs({ persistentStateBlob2: blob })
    await this.records.deleteUpdates(mergedUpdateIds)
  }

  private async readBlob(): Promise<{
    state: PersistentState
    mergedUpdateIds: Set<string>
  } | null> {
    const blob =
      await this.records._getKeyValuePairFromDatabaseById<CachedBlob>('persistentStateBlob2')
    if (!blob) {
      return null
    }
    const { mergedUpdateIds = [], ...state } = blob
    return { state: normalisePersistentState(state), mergedUpdateIds: new Set(mergedUpdateIds) }
  }
}
