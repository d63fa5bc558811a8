/*
 * Describes the stored record of a tag with its counts, where each field is required and no other
 * is allowed.
 */
import type { RxCollectionCreator } from 'rxdb'
import { getIndexableInteger, getString, getTimestamp } from '#/database/schemas/schemaFields'

export const globalTagsSchema = {
  // Counts are whole numbers from 0. `lastAssignedAt` must lie between the years 2000 and 2100, so
  // neither 0 nor null can stand for a missing time.
  getSchema: (): { global_tags: RxCollectionCreator } => ({
    global_tags: {
      schema: {
        version: 0,
        primaryKey: 'id',
        type: 'object',
        properties: {
          firstClassDocumentsCount: getIndexableInteger(),
          highlightsCount: getIndexableInteger(),
          id: getString(100),
          lastAssignedAt: getTimestamp(),
          name: getString(100),
          totalCount: getIndexableInteger(),
        },
        required: [
          'firstClassDocumentsCount',
          'highlightsCount',
          'id',
          'lastAssignedAt',
          'name',
          'totalCount',
        ],
        additionalProperties: false,
      },
    },
  }),
}
