import { chunk, omit } from 'lodash-es'
import type { Database } from '#/database/database'
import { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { PersistentState } from '#/foundations/stateTypes'
import type { StatePuller } from '#/syncing/background/stateSyncer/StatePuller'
import type { SyncingRecords } from '#/syncing/background/stateSyncer/SyncingRecords'
import type { Surroundings } from '#/syncing/background/stateSyncer/surroundings'
import { takeTimestamp } from '#/syncing/eventClock'

const DOCUMENTS_PER_WRITE = 100
/** All at once they would need as much room again, which a device may not have. */
const LEFTOVERS_PER_WRITE = 1000

/** Fills the empty library of a device from the server. */
export class InitialDownload {
  constructor(
    private readonly database: Database,
    private readonly records: SyncingRecords,
    private readonly puller: StatePuller,
    private readonly foreground: Surroundings['foreground'],
  ) {}

  /** Each page is written while the next one is on its way. */
  async run(): Promise<PersistentState> {
    const { foreground } = this
    await foreground.updatePersistentStateLoadingState(
      PersistentStateLoadingState.DownloadingDocuments,
    )
    await foreground.searchInit()

    let documentCount = 0
    let ongoingWrite = Promise.resolve()
    const state = await this.puller.pullLatestStateFromCloud(
      false,
      async (page, hasMore, pageIndex) => {
        const documents = Object.values(page.documents)
        documentCount += documents.length
        await foreground.updatePersistentStateLoadingState(
          PersistentStateLoadingState.AddingDocumentsToDatabase,
        )
        await foreground.updatePersistentStateTotalNumberOfDocumentsToLoad(
          `${documentCount}${hasMore ? '+' : ''}`,
        )
        await ongoingWrite
        ongoingWrite = this.writePage(documents, pageIndex)
        // Awaited with the next page; until then a failure must not count as unhandled.
        ongoingWrite.catch(() => {})
      },
    )
    await ongoingWrite

    const stateWithoutDocuments = omit(state, 'documents')
    // Changes that are still unsent were made to an older library: what has happened since is news to them.
    const hasUnsent = (await this.records.countQueuedUpdates()) > 0
    const lastFetch = hasUnsent ? await this.records.readLastFetch() : null
    await this.records.setKeyValuePairs({
      stateFetchMeta: lastFetch ?? this.puller.lastStateFetchMeta,
      persistentStateBlob2: stateWithoutDocuments,
      libraryLoadedAt: takeTimestamp(),
    })
    return stateWithoutDocuments
  }

  /**
   * Of a download that was broken off, or of a library whose state could not be read any more. What
   * the server has accepted comes with its own state; what it has not is still to be sent.
   */
  private async removeLeftovers(): Promise<void> {
    await this.records.giveUpSent()
    const { documents } = this.database.collections
    for (const ids of chunk(await documents.findAllIds(), LEFTOVERS_PER_WRITE)) {
      await documents.deleteByIds(ids, {
        eventName: 'documents-deleted',
        dangerouslySkipSideEffects: true,
      })
      await documents.clearDeleted(ids)
    }
  }

  private async writePage(documents: Document[], pageIndex: number): Promise<void> {
    if (pageIndex === 0) {
      await this.removeLeftovers()
    }
    for (const batch of chunk(documents, DOCUMENTS_PER_WRITE)) {
      await this.database.collections.documents.bulkUpsert(batch, {
        eventName: 'documents-downloaded',
        dangerouslySkipSideEffects: true,
      })
      await this.foreground.updatePersistentStateLoadedDocumentCountByN(batch.length)
      await this.foreground.searchUpsertDocuments(batch)
    }
  }
}
