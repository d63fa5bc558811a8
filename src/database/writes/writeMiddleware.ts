import type { RxStorage } from 'rxdb'
import type { Database } from '#/database/database'
import { mapBooleanValues } from '#/database/live/queries'
import type { RawCollection } from '#/database/rawCollection'
import { computeIndexFields } from '#/database/writes/indexFields'
import type { Document } from '#/foundations/documents/documentTypes'
import { serverClock } from '#/foundations/serverClock'

type StoredRecord = Record<string, unknown>
/** Changes the record that is about to be stored, in place. */
type Transformer = (record: StoredRecord) => void

const TAG_SEPARATOR = '|||'

function getUnknownRootKeysTransformer(rawCollection: RawCollection): Transformer {
  const knownKeys = new Set(Object.keys(rawCollection.schema.jsonSchema.properties))
  return (record) => {
    for (const key of Object.keys(record)) {
      if (!key.startsWith('_') && (!knownKeys.has(key) || record[key] === undefined)) {
        delete record[key]
      }
    }
  }
}

function getComputedForLocalOnlyTransformer(rawCollection: RawCollection): Transformer {
  if (rawCollection.name !== 'documents') {
    return () => {}
  }
  return (record) => {
    const document = record as unknown as Document
    const tags = Object.keys(document.tags ?? {}).join(TAG_SEPARATOR)
    record.localOnly = {
      ...document.localOnly,
      allTagsJoined: `${TAG_SEPARATOR}${tags}${TAG_SEPARATOR}`,
      indexFields: computeIndexFields(document),
    }
  }
}

const toBooleanInteger = (value: unknown) => (typeof value === 'boolean' ? Number(value) : value)

const getBooleanTransformer =
  (rawCollection: RawCollection): Transformer =>
  (record) =>
    mapBooleanValues(rawCollection, record, toBooleanInteger)

/** Flags are computed from the cleaned record and then stored as numbers, in this order. */
export function prepareUpsertTransformers(rawCollection: RawCollection) {
  const transformers = [
    getUnknownRootKeysTransformer(rawCollection),
    getComputedForLocalOnlyTransformer(rawCollection),
    getBooleanTransformer(rawCollection),
  ]
  return <T extends object>(record: T): T => {
    for (const transform of transformers) {
      transform(record as StoredRecord)
    }
    return record
  }
}

/** By the storage of a collection. */
const upsertTransformers = new WeakMap<object, (record: object) => object>()

/** Lets the middleware see every record before it is checked and stored, whoever writes it. */
export const withMiddleware = <Internals, Options>(
  storage: RxStorage<Internals, Options>,
): RxStorage<Internals, Options> => ({
  name: storage.name,
  rxdbVersion: storage.rxdbVersion,
  async createStorageInstance(params) {
    const instance = await storage.createStorageInstance(params)
    const bulkWrite = instance.bulkWrite.bind(instance)
    instance.bulkWrite = (rows, context) => {
      for (const { document } of rows) {
        if (document._deleted) {
          // How long it is kept goes by this time, and a device that was just switched on may live in the past.
          document._meta.lwt = Math.max(document._meta.lwt, serverClock.now() ?? 0)
        }
      }
      const transform = upsertTransformers.get(instance)
      for (const { document } of transform ? rows : []) {
        // What is deleted here has been through it; what arrives deleted from the server has not.
        if (!document._deleted || !(document as unknown as Document).localOnly?.indexFields) {
          transform!(document)
        }
      }
      return bulkWrite(rows, context)
    }
    return instance
  },
})

/** From now on every record is stored with the fields that queries rely on. */
export async function addMiddleware(
  database: Database,
  additionalMiddleware?: (database: Database) => Promise<void>,
): Promise<void> {
  for (const rawCollection of Object.values(database.getInstance().collections)) {
    upsertTransformers.set(
      rawCollection.storageInstance.originalStorageInstance,
      prepareUpsertTransformers(rawCollection),
    )
  }
  await additionalMiddleware?.(database)
}
