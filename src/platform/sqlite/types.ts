export type SqliteValue = string | number | null | Uint8Array

/** One result row, keyed by column name. */
export type SqliteRow = Record<string, SqliteValue>

export interface SqliteDatabase {
  all<Row = SqliteRow>(sql: string, params?: readonly SqliteValue[]): Promise<Row[]>
  run(sql: string, params?: readonly SqliteValue[]): Promise<void>
  /** The file is released when everybody who opened it has closed it. */
  close(): Promise<void>
}

/** Statements of one database run in the order in which they were asked for. FTS5 and JSON are built in. */
export interface Sqlite {
  /** Opens the database file of that name in the app's own folder, or makes it. */
  openDatabase(name: string): Promise<SqliteDatabase>
  databaseExists(name: string): Promise<boolean>
  /** Closes the file for everybody who has it open, then deletes it. A missing file is fine. */
  deleteDatabase(name: string): Promise<void>
}
