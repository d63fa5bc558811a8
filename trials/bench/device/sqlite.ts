/*
 * Wraps the app's SQLite module so that, between `recordStatements` and `stopRecording`, queries
 * made through `all` are noted in one shared list.
 */
import * as sqlite from '#/platform/sqlite/index.node'
import type { SqliteValue } from '#/platform/sqlite/types'

export interface RecordedStatement {
  file: string
  sql: string
  params: readonly SqliteValue[]
}

let recorded: RecordedStatement[] | undefined

/** Tells what the app asks of SQLite from now on. */
export function recordStatements(): RecordedStatement[] {
  // A fresh list each time, so one handed out earlier keeps its statements.
  recorded = []
  return recorded
}

export const stopRecording = (): void => {
  recorded = undefined
}

export const { databaseExists, deleteDatabase } = sqlite

export const openDatabase: typeof sqlite.openDatabase = async (name) => {
  const database = await sqlite.openDatabase(name)
  return {
    ...database,
    all(sql, params = []) {
      recorded?.push({ file: name, sql, params })
      return database.all(sql, params)
    },
  }
}
