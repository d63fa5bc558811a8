/*
 * Checks that waitForSaves counts both a save that fails during the wait and one still running
 * when the wait is over.
 */
import { expect, test } from 'vitest'
import { runSave, waitForSaves } from '#/foundations/network/runningSaves'

test('who waits for saves hears of one that fails meanwhile, and of one that takes longer', async () => {
  const fail = runSave(() => Promise.reject(new Error('refused')))
  void runSave(async () => 'saved')
  expect(await waitForSaves(1000)).toBe(1)
  await expect(fail).rejects.toThrow('refused')
  void runSave(() => new Promise(() => {}))
  expect(await waitForSaves(10)).toBe(1)
})
