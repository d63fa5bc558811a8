import type { RxCollection, RxDocumentData } from 'rxdb'

/** A collection as the database platform gives it. */
// biome-ignore lint/suspicious/noExplicitAny: one vocabulary serves collections of any record
export type RawCollection = RxCollection<any>

/**
 * A record as it is stored: beside its own fields it carries the storage's (`_rev`, `_meta` with the
 * time of the last write, `_deleted`, `_attachments`), and its booleans are 0 and 1. It is shared
 * by everything that reads it, so nobody may change it.
 */
// biome-ignore lint/suspicious/noExplicitAny: one vocabulary serves records of any collection
export type StoredDocument = RxDocumentData<any>
