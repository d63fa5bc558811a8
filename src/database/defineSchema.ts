/*
 * Merges the collection definitions of four schema modules into one object, from which both the
 * type of the collection names and the single `addCollections` call are taken, so types and
 * database agree.
 */
import type { RxDatabase } from 'rxdb'
import { documentsSchema } from '#/database/documentsSchema'
import { globalTagsSchema } from '#/database/globalTagsSchema'
import { stateSyncingKeyValuePairsSchema } from '#/database/stateSyncingKeyValuePairsSchema'
import { stateSyncingUpdatesSchema } from '#/database/stateSyncingUpdatesSchema'

export const schema = {
  ...documentsSchema.getSchema(),
  ...globalTagsSchema.getSchema(),
  ...stateSyncingKeyValuePairsSchema.getSchema(),
  ...stateSyncingUpdatesSchema.getSchema(),
}

export type CollectionName = keyof typeof schema

export async function defineSchema(instance: RxDatabase): Promise<void> {
  await instance.addCollections(schema)
}
