import { getHeightOfRevision } from 'rxdb'
import type { RawCollection, StoredDocument } from '#/database/rawCollection'

/** A few screens of lists. */
const MOST_KNOWN = 1000

/** A new library has collections of its own. */
const knownRecords = new WeakMap<RawCollection, KnownRecords>()

/** The records that were read last, kept true, so that a screen has at once what another one shows. */
export class KnownRecords {
  private readonly records = new Map<string, StoredDocument>()

  static of(rawCollection: RawCollection): KnownRecords {
    const known = knownRecords.get(rawCollection) ?? new KnownRecords(rawCollection)
    knownRecords.set(rawCollection, known)
    return known
  }

  private constructor(rawCollection: RawCollection) {
    rawCollection.eventBulks$.subscribe(({ events }) => {
      for (const { documentId, documentData } of events) {
        if (this.records.has(documentId)) {
          this.records.set(documentId, documentData as StoredDocument)
        }
      }
    })
  }

  /** Nothing unless all of them are known. */
  find(ids: readonly string[]): StoredDocument[] | undefined {
    const found = ids.flatMap((id) => this.records.get(id) ?? [])
    return found.length === ids.length ? found.filter(({ _deleted }) => !_deleted) : undefined
  }

  /** Answers the known record where it is the same, so that nothing which shows it is drawn again. */
  add(id: string, record: StoredDocument): StoredDocument {
    const known = this.records.get(id)
    const isNews = !known || getHeightOfRevision(known._rev) < getHeightOfRevision(record._rev)
    const latest = isNews ? record : known
    // What was asked for last goes last.
    this.records.delete(id)
    this.records.set(id, latest)
    if (this.records.size > MOST_KNOWN) {
      this.records.delete(this.records.keys().next().value!)
    }
    return known?._rev === record._rev ? known : record
  }
}
