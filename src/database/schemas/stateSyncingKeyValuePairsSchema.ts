/*
 * Stores JSON texts by name, one record for each name.
 */
import type { RxCollectionCreator } from 'rxdb'
import { getString } from '#/database/schemas/schemaFields'

/** A named value of the state syncer, as JSON text. */
export interface StateSyncingKeyValuePair {
  id: string
  value: string
}

export const stateSyncingKeyValuePairsSchema = {
  // `id` is the primary key and ends at 100 characters, while `value` has no limit, because
  // `getString` sets none for an infinite length.
  getSchema: (): { state_syncing_key_value_pairs: RxCollectionCreator } => ({
    state_syncing_key_value_pairs: {
      schema: {
        version: 0,
        primaryKey: 'id',
        type: 'object',
        properties: { id: getString(100), value: getString(Number.POSITIVE_INFINITY) },
        required: ['value'],
        additionalProperties: false,
      },
    },
  }),
}
