import { isEqual } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import { makeLogger } from '#/foundations/logger'
import { DOCUMENT_PATH } from '#/foundations/recordPaths'
import type {
  JsonPatchOperation,
  PersistentStateWithDocuments,
  PersistentUpdate,
  UserEvent,
} from '#/foundations/stateTypes'
import { showAlert } from '#/platform/alerts'
import { captureMessage } from '#/platform/crashReporter'
import {
  addRefusedChange,
  catchUp,
  getPatch,
  splitEvent,
  withPatch,
} from '#/syncing/background/stateSyncer/oversizedEvents'
import type { StoredUpdate, SyncingRecords } from '#/syncing/background/stateSyncer/SyncingRecords'

const logger = makeLogger('stateSyncing')

/** One refusal may be a passing fault of something on the way. */
const REFUSALS_TO_GIVE_UP = 3

/** Makes requests smaller once the server has refused one as too large, and sets aside what stays too large. */
export class OversizedUpdates {
  /** The server has refused a request as too large. */
  truncateCachedEvents = false
  maxUpdatesPerRequest = Number.POSITIVE_INFINITY
  /** Even a single update was too large: the server gets by without knowing how to undo it. */
  private shouldOmitReversePatches = false
  /** Of the oldest update, which is too large even so. */
  private maxOperationsPerEvent = Number.POSITIVE_INFINITY
  private refusalsInARow = 0
  /** Too large, and not to be split. They stay in the queue, but are passed over until the next start. */
  private readonly setAside = new Map<string, PersistentUpdate>()

  constructor(private readonly records: SyncingRecords) {}

  get count(): number {
    return this.setAside.size
  }

  isSetAside({ id }: StoredUpdate): boolean {
    return this.setAside.has(id)
  }

  forget(): void {
    this.setAside.clear()
  }

  addChangesTo(state: PersistentStateWithDocuments): void {
    for (const { eventForServer } of this.setAside.values()) {
      addRefusedChange(state, eventForServer!)
    }
  }

  /** A single event as far as it fits into a request, and its rest. */
  split(events: UserEvent[]): [UserEvent?, UserEvent?] {
    return events.length === 1 ? splitEvent(events[0]!, this.maxOperationsPerEvent) : []
  }

  shorten(events: UserEvent[]): UserEvent[] {
    return this.truncateCachedEvents ? events.map(this.shortenEvent) : events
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

  async onSent(events: UserEvent[], rest: UserEvent | undefined): Promise<void> {
    this.refusalsInARow = 0
    if (!rest) {
      this.maxOperationsPerEvent = Number.POSITIVE_INFINITY
    }
    await this.catchUp(events.flatMap(getPatch))
  }

  /**
   * Fewer updates next time, then no reverse patch, then fewer operations, until nothing is left to try.
   *
   * @returns Whether a smaller request is worth trying at once.
   */
  async onRefused(
    updates: StoredUpdate[],
    part: UserEvent | undefined,
    rest: UserEvent | undefined,
  ): Promise<boolean> {
    this.truncateCachedEvents = true
    this.maxUpdatesPerRequest = Math.max(1, Math.floor(updates.length / 2))
    if (updates.length > 1 || !part) {
      return false
    }
    const half = Math.ceil(getPatch(part).length / 2)
    if (!this.shouldOmitReversePatches) {
      this.shouldOmitReversePatches = true
      return false
    }
    if (splitEvent(part, half)[1]) {
      this.maxOperationsPerEvent = half
      return true
    }
    if (updates[0]!.update.wasRefused || ++this.refusalsInARow >= REFUSALS_TO_GIVE_UP) {
      await this.giveUp(updates[0]!, part, rest)
      return true
    }
    return false
  }

  private async giveUp(stored: StoredUpdate, event: UserEvent, rest?: UserEvent): Promise<void> {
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
    const wasTold = update.wasRefused || this.setAside.size > 0
    this.setAside.set(refused.id, refused.update)
    this.maxOperationsPerEvent = Number.POSITIVE_INFINITY
    this.refusalsInARow = 0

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

  private async catchUp(sentPatch: JsonPatchOperation[]): Promise<void> {
    for (const [id, update] of this.setAside) {
      const event = update.eventForServer!
      const patch = catchUp(getPatch(event), sentPatch)
      if (event.listChange || isEqual(patch, getPatch(event))) {
        continue
      }
      if (patch.length === 0) {
        await this.records.noteAsSent([{ id, update }])
        this.setAside.delete(id)
      } else {
        const caughtUp = withEvent({ id, update }, withPatch(event, patch))
        await this.records.putUpdates([caughtUp], 0)
        this.setAside.set(id, caughtUp.update)
      }
    }
  }
}

export const withEvent = (
  { id, update }: StoredUpdate,
  eventForServer: UserEvent,
): StoredUpdate => ({
  id,
  update: { ...update, eventForServer },
})

function removeWhatNeverSyncs(operation: JsonPatchOperation): JsonPatchOperation {
  return operation.op === 'add' && DOCUMENT_PATH.test(operation.path)
    ? { ...operation, value: removeNonSyncingProperties({ ...(operation.value as Document) }) }
    : operation
}
