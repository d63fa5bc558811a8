/*
 * Turns a collection's schema into the SQL that creates its tables and indexes; nothing is run
 * here. Table names hold the schema version, so each version has a table of its own, and index
 * names are built from the same parts. The statements for tables must run before those for
 * indexes, which refer to them.
 */
import type { RxJsonSchema } from 'rxdb'

// biome-ignore lint/suspicious/noExplicitAny: schemas of any collection
type AnySchema = RxJsonSchema<any>

/**
 * Doubles inner quotes, so `a"b` becomes `"a""b"`. Table names need the quotes because of their
 * hyphen, as in "documents-0".
 */
export const quoteIdentifier = (name: string): string => `"${name.replaceAll('"', '""')}"`

export const getTableName = (collectionName: string, schemaVersion: number): string =>
  `${collectionName}-${schemaVersion}`

export const getAttachmentTableName = (tableName: string): string => `${tableName}_attachments`

export const getIndexId = (
  databaseName: string,
  collectionName: string,
  schemaVersion: number,
  fields: readonly string[],
): string => {
  // Dots become `_dot_`: the fields `category` and `_meta.lwt` give `category__meta_dot_lwt`.
  const fieldNames = fields.map((field) => field.replaceAll('.', '_dot_')).join('_')
  return `ldb${databaseName}_${collectionName}_${schemaVersion}_${fieldNames}_idx`
}

/** Spelled like the fields of queries, so that SQLite recognises them. */
function getIndexExpression(primaryPath: string, field: string): string {
  // The primary key and the write time have columns of their own; other fields are read from the
  // JSON, with dots as steps into nested objects.
  if (field === primaryPath) {
    return 'id'
  }
  return field === '_meta.lwt' ? 'lastWriteTime' : `JSON_EXTRACT(data, '$.${field}')`
}

interface Creation {
  name: string
  query: string
}

/** Tables and indexes that stand already stay as they are. */
export function createTableStatements(
  databaseName: string,
  collectionName: string,
  schema: AnySchema,
): { tables: Creation[]; indexes: Creation[] } {
  const tableName = getTableName(collectionName, schema.version)
  const table = quoteIdentifier(tableName)
  // A composite primary key is an object whose `key` names the field that holds the joined value.
  const primaryPath =
    typeof schema.primaryKey === 'string' ? schema.primaryKey : String(schema.primaryKey.key)
  const tables = [
    {
      name: tableName,
      query: `CREATE TABLE IF NOT EXISTS ${table} (
        id TEXT NOT NULL PRIMARY KEY,
        revision TEXT,
        deleted BOOLEAN NOT NULL CHECK (deleted IN (0, 1)),
        lastWriteTime INTEGER NOT NULL,
        data json
      ) WITHOUT ROWID;`,
    },
  ]
  if (schema.attachments) {
    const name = getAttachmentTableName(tableName)
    tables.push({
      name,
      query: `CREATE TABLE IF NOT EXISTS ${quoteIdentifier(name)} (
        docIdWithAttachmentId TEXT NOT NULL PRIMARY KEY,
        digest TEXT NOT NULL,
        length INTEGER NOT NULL,
        type TEXT NOT NULL,
        data BLOB
      ) WITHOUT ROWID;`,
    })
  }
  const makeIndex = (fields: readonly string[], expressions: string[]) => {
    const name = getIndexId(databaseName, collectionName, schema.version, fields)
    const columns = expressions.join(', ')
    return {
      name,
      query: `CREATE INDEX IF NOT EXISTS ${quoteIdentifier(name)} ON ${table} (${columns});`,
    }
  }
  const indexes = (schema.indexes ?? []).map((index) => {
    // An index is one field or a list of them; `flat` makes a list of both.
    const fields = [index].flat() as string[]
    return makeIndex(
      fields,
      fields.map((field) => getIndexExpression(primaryPath, field)),
    )
  })
  // Bypasses getIndexExpression, which would look for `lastWriteTime` inside the JSON instead of
  // in its column.
  indexes.push(makeIndex(['deleted', 'lastWriteTime'], ['deleted', 'lastWriteTime']))
  return { tables, indexes }
}
