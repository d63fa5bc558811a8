/*
 * Drives a NetworkDetector with a hand-made monitor and records what it emits and what it writes
 * to its copy. setUp takes the first answer as a promise, so that each test chooses whether it
 * comes before a report, after one or not at all.
 */
import { expect, test, vi } from 'vitest'
import { NetworkDetector } from '#/foundations/network/networkDetector'
import type { NetworkState } from '#/platform/networkMonitor/types'

const online: NetworkState = { isConnected: true, isInternetReachable: true }
const undetermined: NetworkState = { isConnected: true, isInternetReachable: null }

function setUp(firstAnswer: Promise<NetworkState>) {
  let report: (state: NetworkState) => void = () => {}
  const detector = new NetworkDetector({
    getNetworkState: () => firstAnswer,
    onNetworkStateChange: (listener) => {
      report = listener
      return () => {}
    },
  })
  const events: unknown[] = []
  detector.onAny((name, value) => events.push(value ? [name, value] : name))
  const writeCopy = vi.fn()
  detector.keepCopy(writeCopy)
  return { detector, events, report: (state: NetworkState) => report(state), writeCopy }
}

test('the first answer is no event, but the copy must know it', async () => {
  const { detector, events, writeCopy } = setUp(Promise.resolve(online))
  expect(detector.isOnline).toBe(false)
  // One turn of the microtask queue is enough, as the detector began to wait for the answer before
  // this line did.
  await Promise.resolve()
  expect(detector.isOnline).toBe(true)
  expect(events).toEqual([])
  expect(writeCopy.mock.calls).toEqual([['online', true]])
})

test('a change is told once; not knowing whether the internet is there counts as offline', async () => {
  const { events, report, writeCopy } = setUp(new Promise(() => {}))
  // The status stays offline, so no event follows, but the copy is written because nothing was
  // known before.
  report(undetermined)
  report(online)
  report(online)
  report(undetermined)
  expect(events).toEqual([
    ['changed', { isOnline: true, status: 'online' }],
    'online',
    ['changed', { isOnline: false, status: 'offline' }],
    'offline',
  ])
  expect(writeCopy.mock.calls).toEqual([
    ['offline', false],
    ['online', true],
    ['offline', false],
  ])
})

test('a report that comes before the first answer is not overruled by it', async () => {
  const { detector, report } = setUp(Promise.resolve({ ...online, isConnected: false }))
  // Arrives synchronously, ahead of the first answer, which says offline.
  report(online)
  await Promise.resolve()
  expect(detector.isOnline).toBe(true)
})
