/*
 * Checks that an instance and the main cache can hold the same key side by side, and that clearing
 * the instance spares the main cache while clearing the main cache empties both.
 */
import { beforeEach, expect, test } from 'vitest'
import { Cache } from '#/database/cache'

beforeEach(() => Cache.clear())

test('instances keep their keys apart, and the cache clears them all', async () => {
  const instance = Cache.createInstance({ name: 'stateSyncing' })
  await Cache.setItem('a', { x: 1 })
  await instance.setItem('a', '{"x":2}')
  // With 'a' these make 451 keys, which clearing removes in batches of 200, 200 and 51.
  for (let index = 0; index < 450; index++) {
    await instance.setItem(`key ${index}`, index)
  }

  expect(await Cache.getItem('a')).toEqual({ x: 1 })
  expect(await Cache.getItem('missing')).toBeNull()
  expect(await instance.getItems(['a', 'missing'])).toEqual({ a: '{"x":2}' })
  expect(await Cache.keys()).toContain('stateSyncing__instance__a')

  await instance.clear()
  expect([await instance.keys(), await Cache.keys()]).toEqual([[], ['a']])
  await instance.setItem('b', 1)
  await Cache.clear()
  expect(await instance.keys()).toEqual([])
})
