/*
 * Runs a table's creation, a transaction and a lookup through the observer with query plans
 * switched on, and checks that results come back unchanged.
 */
import { expect, test, vi } from 'vitest'
import type { SqlStatement } from '#/database/storage/connection'
import { observeStatements } from '#/database/storage/statementObserver'
import { openDatabase } from '#/platform/sqlite'

// The flag is read when the observer's module loads, so it has to be replaced before that; Vitest
// moves this call above the imports.
vi.mock('#/foundations/build/environmentFlags', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  shouldPrintSqlQueryPlans: true,
}))

test('a build that prints how SQLite looks things up works as any other', async () => {
  const print = vi.spyOn(console, 'debug').mockImplementation(() => {})
  const database = await openDatabase('plans')
  const observe = (query: string) =>
    observeStatements({ query, method: 'test' }, ({ query: sql }: SqlStatement) =>
      database.all(sql),
    )
  await observe('CREATE TABLE IF NOT EXISTS notes (id TEXT PRIMARY KEY);')
  await observe('BEGIN;')
  await observe("INSERT INTO notes VALUES ('a');")
  await observe('COMMIT;')
  expect(await observe("SELECT id FROM notes WHERE id = 'a';")).toEqual([{ id: 'a' }])
  // SEARCH means that SQLite used the primary key instead of scanning the table.
  expect(print.mock.lastCall?.join()).toMatch(/QUERY PLAN:\nSEARCH/)
})
