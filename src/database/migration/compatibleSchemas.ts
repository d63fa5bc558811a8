import { isEqual } from 'lodash-es'
import type { RxJsonSchema } from 'rxdb'
import { fillWithDefaultSettings } from 'rxdb'
import { withDatabaseFile } from '#/database/databaseFile'
import { quoteIdentifier } from '#/database/storage/tables'

// biome-ignore lint/suspicious/noExplicitAny: schemas of any collection
type AnySchema = RxJsonSchema<any>

export interface SchemaConflict {
  collection: string
  schemaHash: string
  previousSchema: AnySchema
  schema: AnySchema
}

/**
 * What stored records were made by. The rest of a schema, such as one more optional field, leaves them
 * as they are.
 */
function getForm({ version, primaryKey, indexes, properties }: AnySchema): unknown {
  const computed = properties.localOnly?.properties?.indexFields?.properties ?? {}
  return { version, primaryKey, indexes, computed: Object.keys(computed).sort() }
}

/** Lets this version take over a collection that an earlier one has stored; false where it can't. */
export async function adoptCollection(conflict: SchemaConflict): Promise<boolean> {
  const { collection, schemaHash, previousSchema, schema } = conflict
  if (!isEqual(getForm(previousSchema), getForm(fillWithDefaultSettings(schema)))) {
    return false
  }
  await withDatabaseFile((connection) =>
    connection.transaction((run) =>
      run({
        query: `UPDATE ${quoteIdentifier('_rxdb_internal-0')} SET data = json_set(data, '$.data.schemaHash', ?) WHERE id = ?;`,
        params: [schemaHash, `collection|${collection}-${schema.version}`],
        method: 'adoptCollection',
      }),
    ),
  )
  return true
}
