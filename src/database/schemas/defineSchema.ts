import type { RxDatabase } from 'rxdb'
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

export async function defineSchema(instance: RxDatabase): Promise<void> {
  await instance.addCollections(schema)
}
