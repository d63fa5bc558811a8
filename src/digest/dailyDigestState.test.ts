/*
 * Runs the digest's state changes against a test library and looks at both the stored state and
 * what would leave the device. The steps build on each other: three toggles first, then the
 * reading progress, then the nudge.
 */
import { expect, test, vi } from 'vitest'
import {
  disableDailyDigestHomeNudge,
  setDailyDigestProgressDone,
  toggleDailyDigest,
  updateDailyDigestProgressIndex,
} from '#/digest/dailyDigestState'
import { startTestLibrary } from '#/documents/testLibrary'
import { requestPushToken } from '#/platform/notifications'
import { globalState } from '#/store/state/globalState'

// Vitest hoists this above the imports, so the digest's code gets the mock as well.
vi.mock('#/platform/notifications', () => ({
  requestPushToken: vi.fn(async () => ({ token: 'this phone' })),
  clearNotificationsBadge: async () => {},
}))

test('a digest is ordered with the address of this phone, and read page by page', async () => {
  const library = await startTestLibrary()
  const state = () => globalState.getState().persistent
  await toggleDailyDigest()
  // A refused token neither stops the toggle nor erases the stored address.
  vi.mocked(requestPushToken).mockResolvedValueOnce({ reason: 'not permitted' })
  await toggleDailyDigest()
  expect(state()).toMatchObject({
    mobileNotificationToken: 'this phone',
    settings: { digest: { enabled: false } },
  })
  await toggleDailyDigest()
  expect(state().settings.digest).toEqual({ enabled: true })
  // The third toggle saves the token that is already stored, and that sends nothing.
  expect(library.changesSentTo('mobileNotificationToken')).toHaveLength(1)
  expect(Object.values(state().jobs!).map(({ type }) => type)).toEqual(
    Array(3).fill('generate-first-daily-digest'),
  )
  expect(library.backgroundCalls).toContainEqual(['pollLatestState', 20])

  // Without any progress there is nothing to mark as done; after that, a new index must leave
  // `done` as it is.
  setDailyDigestProgressDone()
  expect(state().dailyDigestProgress).toBeUndefined()
  updateDailyDigestProgressIndex(0)
  setDailyDigestProgressDone()
  updateDailyDigestProgressIndex(5)
  expect(state().dailyDigestProgress).toEqual({ currentIndex: 5, done: true })

  await disableDailyDigestHomeNudge()
  expect(globalState.getState().client.dailyDigestHomeNudgeDisabled).toBe(true)
})
