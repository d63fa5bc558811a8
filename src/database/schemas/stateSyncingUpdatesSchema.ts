import type { RxCollectionCreator } from 'rxdb'
import { getString } from '#/database/schemas/schemaFields'

/** One update on its way to the server; `value` is a `PersistentUpdate` as JSON text. */
export interface StateSyncingUpdate {
  id: string
  /** 0: queued. 1: sent and applied, not yet merged into the cached state. */
  sentToServer: 0 | 1
  value: string
}

export const stateSyncingUpdatesSchema = {
  getSchema: (): { state_syncing_updates: RxCollectionCreator } => ({
    state_syncing_updates: {
      schema: {
        version: 0,
        primaryKey: 'id',
        type: 'object',
        properties: {
          id: getString(100),
          // A plain number: it reads back as 0 or 1, not as a boolean.
          sentToServer: { type: 'number', minimum: 0, maximum: 1, multipleOf: 1 },
          value: getString(Number.POSITIVE_INFINITY),
        },
        required: ['id', 'sentToServer', 'value'],
        additionalProperties: false,
        indexes: ['sentToServer'],
      },
    },
  }),
}
