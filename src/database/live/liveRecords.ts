/*
 * Holds a run of a query's records in memory and alters it as changes come, asking the storage
 * only for what it can't work out. `LiveRecords` doesn't know where records come from: the two
 * factories hand it a `Source` with the matching, ordering and loading for a query or for a list
 * of ids. A `LiveQueryRun` calls `load` while the answer is incomplete, `apply` for changes and
 * `read` for the result. `records` may go past `limit` by the buffer, while `shown` is what was
 * last read.
 */
import { once } from 'lodash-es'
import { KnownRecords } from '#/database/live/knownRecords'
import { type LiveAnswer, LiveQuery } from '#/database/live/liveQuery'
import { fillQuery, getStorage } from '#/database/live/storedQueries'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'
import { customPrepareSQLiteQuery } from '#/database/storage/preparedQuery'
import type { ChangeEvent } from '#/database/writes/changePatches'
import type { MangoQuery } from '#/foundations/stateTypes'

interface Source {
  matches(record: StoredDocument): boolean
  /** 0 for records that may stand in each other's place. */
  compare(a: StoredDocument, b: StoredDocument): number
  load(
    skip: number,
    limit: number | undefined,
  ): Promise<{ documents: StoredDocument[]; changeNumber: number }>
  idOf(record: StoredDocument): string
  known: KnownRecords
}

interface Range {
  skip?: number
  limit?: number
  /** Records held beyond the limit: they fill gaps without a question to the storage. */
  limitBuffer?: number
}

/** A run of a query's records, from `skip` on, in order. */
export class LiveRecords implements LiveAnswer<StoredDocument[]> {
  private records: StoredDocument[] = []
  /** Whether the last record held is the last of all. */
  private isEndHeld = false
  private needsReload = true
  private shown: StoredDocument[] = []
  private wasShownAsEnd = false
  private readonly skip: number
  private readonly limitBuffer: number
  limit: number

  constructor(
    private readonly source: Source,
    { skip = 0, limit = Number.POSITIVE_INFINITY, limitBuffer = 0 }: Range,
  ) {
    this.skip = skip
    this.limit = limit
    this.limitBuffer = limitBuffer
  }

  /**
   * A record held beyond the limit is itself proof that more follow.
   */
  get isAtEnd(): boolean {
    return this.isEndHeld && this.records.length <= this.limit
  }

  /** Whether the place of a record, as it was then, lies below all that is shown. */
  endsAbove(record: StoredDocument): boolean {
    // A record that ties with the last one shown does not lie below it. Where fewer than `limit`
    // are held and the end is unknown, the answer is true.
    const last = this.records[this.limit - 1]
    return !this.isAtEnd && !(last && this.source.compare(last, record) >= 0)
  }

  isAffectedBy({ documentData, previousDocumentData }: ChangeEvent): boolean {
    return (
      this.source.matches(documentData) ||
      (Boolean(previousDocumentData) && this.source.matches(previousDocumentData))
    )
  }

  isIncomplete(): boolean {
    // A shrunken buffer is no reason to ask: with a limit of 10 and a buffer of 5, five of 15
    // records can go before a sixth leaves too few.
    return this.needsReload || (!this.isEndHeld && this.records.length < this.limit)
  }

  async load() {
    const isReload = this.needsReload
    const start = isReload ? 0 : this.records.length
    // With a limit of 10, a buffer of 5 and 9 records left, 6 are asked for, from `skip` + 9 on.
    const wanted = this.limit + this.limitBuffer - start
    const { documents, changeNumber } = await this.source.load(
      this.skip + start,
      Number.isFinite(wanted) ? wanted : undefined,
    )
    return {
      changeNumber,
      take: (heldChanges: ChangeEvent[]) => {
        if (!isReload && heldChanges.length > 0) {
          // The records moved between question and answer, so they don't join up. All of them do.
          for (const event of heldChanges) {
            this.apply(event)
          }
          this.needsReload = true
          return
        }
        this.records = [...(isReload ? [] : this.records), ...this.keepKnown(documents)]
        // Fewer than asked for means that nothing follows; exactly as many leaves it open. Without
        // a limit `wanted` is infinite, so any answer holds the end.
        this.isEndHeld = documents.length < wanted
        this.needsReload = false
      },
    }
  }

  /** A record that did not change stays the same object, so nothing that shows it is drawn again. */
  private keepKnown(documents: StoredDocument[]): StoredDocument[] {
    const { idOf, known } = this.source
    const held = new Map(this.records.map((record) => [idOf(record), record]))
    return documents.map((document) => {
      const id = idOf(document)
      const record = held.get(id)
      return record?._rev === document._rev ? record! : known.add(id, document)
    })
  }

  apply({ documentId, documentData, previousDocumentData }: ChangeEvent): void {
    const { matches, compare, idOf } = this.source
    const didMatch = Boolean(previousDocumentData) && matches(previousDocumentData)
    const doesMatch = matches(documentData)
    const place = this.records.findIndex((record) => idOf(record) === documentId)

    // The order is the same, so only the object is swapped. A record that is not held lies outside
    // the run and needs nothing.
    if (didMatch && doesMatch && compare(previousDocumentData, documentData) === 0) {
      if (place !== -1) {
        this.records = this.records.map((record, index) =>
          index === place ? documentData : record,
        )
      }
      return
    }
    if (this.skip > 0) {
      // What stands before the first record held decides which one that is.
      const last = this.records.at(-1)
      const isBeyond = (record: StoredDocument) => last && compare(record, last) > 0
      // With a `skip` of 10, a new record at the front pushes one that is not held into the run,
      // so only a reload can tell. A change behind the last record held alters nothing, unless the
      // end is held, as the record may then belong to the run.
      this.needsReload ||=
        this.isEndHeld ||
        (didMatch && !isBeyond(previousDocumentData)) ||
        (doesMatch && !isBeyond(documentData))
      return
    }
    const records = this.records.filter((_record, index) => index !== place)
    if (doesMatch) {
      const index = this.findPlace(records, documentData)
      // A record that would come last is left out unless the end is held, since others that are
      // not held may stand before it.
      if (index < records.length || this.isEndHeld) {
        records.splice(index, 0, documentData)
      }
    }
    const capacity = this.limit + this.limitBuffer
    if (records.length > capacity) {
      records.length = capacity
      // The record cut off still follows those held.
      this.isEndHeld = false
    }
    this.records = records
  }

  /**
   * Binary search for the place after records that compare equal: in 1, 3, 3, 5 a new 3 gets index
   * 3.
   */
  private findPlace(records: StoredDocument[], document: StoredDocument): number {
    let low = 0
    let high = records.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.source.compare(records[middle]!, document) <= 0) {
        low = middle + 1
      } else {
        high = middle
      }
    }
    return low
  }

  /** What these records would be as an answer. */
  arrange(records: StoredDocument[]): StoredDocument[] {
    return records.filter(this.source.matches).sort(this.source.compare)
  }

  /** Whether more records follow is news too, though none of those shown has changed. */
  read(): StoredDocument[] {
    const { length } = this.shown
    const isSame =
      this.wasShownAsEnd === this.isAtEnd &&
      length === Math.min(this.records.length, this.limit) &&
      this.shown.every((record, index) => record === this.records[index])
    if (!isSame) {
      // A new array is what tells `announce` of news, as it compares results by identity.
      this.shown = this.records.slice(0, this.limit)
      this.wasShownAsEnd = this.isAtEnd
    }
    return this.shown
  }
}

const makeIdReader = (rawCollection: RawCollection) => {
  const primaryPath = rawCollection.schema.primaryPath as string
  return (record: StoredDocument): string => record[primaryPath]
}

export type LiveRecordsQuery = LiveQuery<StoredDocument[], LiveRecords>

/** The query has to be optimised already. */
export function makeLiveFind(
  rawCollection: RawCollection,
  mangoQuery: MangoQuery,
  { limitBuffer }: Pick<Range, 'limitBuffer'> = {},
): LiveRecordsQuery {
  return new LiveQuery(rawCollection, mangoQuery, () => {
    const query = fillQuery(rawCollection, mangoQuery)
    const storage = getStorage(rawCollection)
    // Most answers never meet a change.
    const getRules = once(() => customPrepareSQLiteQuery(storage.schema, query))
    const source: Source = {
      matches: (record) => getRules().matches(record),
      compare: (a, b) => getRules().compare(a, b),
      idOf: makeIdReader(rawCollection),
      known: KnownRecords.of(rawCollection),
      load: (start, count) => storage.query({ query: { ...query, skip: start, limit: count } }),
    }
    // A `limit` of 0 becomes undefined here, and the constructor then takes it as no limit.
    return new LiveRecords(source, {
      skip: query.skip,
      limit: query.limit || undefined,
      limitBuffer,
    })
  })
}

export function makeLiveFindByIds(
  rawCollection: RawCollection,
  ids: readonly string[],
): LiveRecordsQuery {
  const mangoQuery = { selector: { [rawCollection.schema.primaryPath]: { $in: [...ids] } } }
  const known = KnownRecords.of(rawCollection)
  const makeAnswer = () => {
    const wantedIds = new Set(ids)
    const idOf = makeIdReader(rawCollection)
    const source: Source = {
      matches: (record) => !record._deleted && wantedIds.has(idOf(record)),
      // With no order to keep, a record that comes to match is put at the end.
      compare: () => 0,
      idOf,
      known,
      // The range is ignored: the ids are loaded together and the default limit is infinite, so
      // one load holds the end.
      load: () => getStorage(rawCollection).findNumberedDocumentsById([...wantedIds], false),
    }
    return new LiveRecords(source, {})
  }
  return new LiveQuery(rawCollection, mangoQuery, makeAnswer, () => known.find(ids))
}
