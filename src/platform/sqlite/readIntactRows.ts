import type { SqliteDatabase, SqliteRow, SqliteValue } from './types'

/** Of a damaged table: the rows up to the first damaged place, and those behind the last. */
export async function readIntactRows<Row = SqliteRow>(
  all: SqliteDatabase['all'],
  { columns, table, key }: { columns: string; table: string; key: string },
): Promise<Row[]> {
  const rows = new Map<SqliteValue, Row>()
  const walk = async (order: 'ASC' | 'DESC', beyond: '>' | '<') => {
    for (let condition = '', params: SqliteValue[] = []; ; condition = `WHERE ${key} ${beyond} ?`) {
      const [row] = await all<Row & { place: SqliteValue }>(
        `SELECT ${key} AS place, ${columns} FROM ${table} ${condition} ORDER BY ${key} ${order} LIMIT 1`,
        params,
      )
      // A damaged tree may also lead in a circle.
      if (!row || rows.has(row.place)) {
        return
      }
      rows.set(row.place, row)
      params = [row.place]
    }
  }
  // What lies beyond the damage is found from the other end. It may also look like the end of the table.
  await walk('ASC', '>').catch(() => {})
  await walk('DESC', '<').catch(() => {})
  return [...rows.values()]
}
