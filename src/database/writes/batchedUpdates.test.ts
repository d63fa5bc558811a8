/*
 * Checks how a bulk write is split and which options each part receives, with a mock in place of
 * the database write.
 */
import { expect, test, vi } from 'vitest'
import { batchifyDatabaseUpdate } from '#/database/writes/batchedUpdates'

/**
 * With the default size of 100 these make three batches, of 100, 100 and 50.
 */
const ids = Array.from({ length: 250 }, (_, index) => index)

test('all parts of a long write share one correlation id', async () => {
  const func = vi.fn(async (batch: number[], _options: object) => batch.length)
  const results = await batchifyDatabaseUpdate({
    args: [ids, { eventName: 'test' }],
    collectionName: 'documents',
    func,
  })
  expect(results).toEqual([100, 100, 50])
  const [first, ...others] = func.mock.calls.map(([, options]) => options)
  // A generated id is a ULID, which has 26 characters.
  expect(first).toEqual({ eventName: 'test', correlationId: expect.stringMatching(/^.{26}$/) })
  expect(others).toEqual([first, first])
})

test('a given correlation id is kept, and bookkeeping needs none', async () => {
  const func = vi.fn(async (_batch: number[], _options: object) => {})
  const run = (collectionName: string, options: object) =>
    batchifyDatabaseUpdate({ args: [[1], options], collectionName, func })
  await run('documents', { correlationId: 'given' })
  // `global_tags` is among the collections without side effects, so its options stay empty.
  await run('global_tags', {})
  expect(func.mock.calls.map(([, options]) => options)).toEqual([{ correlationId: 'given' }, {}])
})

test('a failure ends the run', async () => {
  const func = vi.fn().mockResolvedValueOnce(1).mockRejectedValueOnce(new Error('disk full'))
  await expect(
    batchifyDatabaseUpdate({ args: [ids, {}], collectionName: 'documents', func }),
  ).rejects.toThrow('disk full')
  // The second of three batches fails, and the third is not started.
  expect(func).toHaveBeenCalledTimes(2)
})
