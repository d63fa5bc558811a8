/*
 * Requests go to a worker in batches; its answers come back as a list.
 */
import type { SqliteRow, SqliteValue } from './types'

export type SqliteRequest =
  | { do: 'open' | 'close' | 'delete' | 'exists'; name: string }
  | { do: 'all' | 'run'; name: string; sql: string; params: readonly SqliteValue[] }

export type SqliteAnswer = { value?: SqliteRow[] | boolean } | { error: string }
