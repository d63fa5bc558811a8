import { expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { makeDocument, startTestLibrary } from '#/database/testLibrary'

vi.mock('#/foundations/build/environmentFlags', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  shouldPrintSqlQueryPlans: true,
}))

startTestLibrary()

test('a build that prints how SQLite looks things up works as any other', async () => {
  const print = vi.spyOn(console, 'debug').mockImplementation(() => {})
  const { documents } = database.collections
  await documents.insert(makeDocument('a'), { eventName: 'test' })
  expect(await documents.findIds({ selector: { id: 'a' } })).toEqual(['a'])
  expect(print.mock.calls.join()).toMatch(/QUERY PLAN:\nSEARCH/)
})
