/*
 * Joins the collections of four schema modules into one map and adds them to an open database. The
 * keys of that map also give the type of collection names, so a collection added to it is known to
 * both.
 */
import { identity, mapValues, range } from 'lodash-es'
import type { RxCollectionCreator, RxDatabase } from 'rxdb'
import { documentsSchema } from '#/database/schemas/documentsSchema'
import { globalTagsSchema } from '#/database/schemas/globalTagsSchema'
import { stateSyncingKeyValuePairsSchema } from '#/database/schemas/stateSyncingKeyValuePairsSchema'
import { stateSyncingUpdatesSchema } from '#/database/schemas/stateSyncingUpdatesSchema'

export const schema = {
  ...documentsSchema.getSchema(),
  ...globalTagsSchema.getSchema(),
  ...stateSyncingKeyValuePairsSchema.getSchema(),
  ...stateSyncingUpdatesSchema.getSchema(),
}

export type CollectionName = keyof typeof schema

/** Tables of another version have been dropped by then, but the platform wants to know each step. */
const withSteps = (collection: RxCollectionCreator): RxCollectionCreator => ({
  ...collection,
  migrationStrategies: Object.fromEntries(
    range(collection.schema.version).map((version) => [version + 1, identity]),
  ),
})

export async function defineSchema(instance: RxDatabase): Promise<void> {
  // With version 0, as in the schemas here, the steps are empty; version 2 would give steps 1 and
  // 2, both returning the record unchanged.
  await instance.addCollections(mapValues(schema, withSteps))
}
