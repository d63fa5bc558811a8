/*
 * Plays the embedded player's part against PlayerTalk on a faked clock, so that greetings and the
 * running time can be checked to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PlayerTalk } from './playerTalk'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * A command is noted by its func, and a message without one as 'greeting'. A report is noted by
 * its argument, or as 'ready' if it has none.
 */
function startTalk() {
  const said: string[] = []
  const reports: unknown[] = []
  const note = (report?: unknown) => void reports.push(report ?? 'ready')
  const talk = new PlayerTalk((text) => said.push(JSON.parse(text).func ?? 'greeting'), {
    onReady: note,
    onStateChange: note,
    onRateChange: note,
    onError: note,
  })
  talk.start()
  const tell = (info: unknown, event = 'infoDelivery') => talk.hear(JSON.stringify({ event, info }))
  return { talk, said, reports, tell }
}

test('the player is greeted until it answers, and does not start by loading', () => {
  const { said, reports, tell } = startTalk()
  // At one greeting every 250 ms, this makes two.
  vi.advanceTimersByTime(500)
  tell({ playerState: -1, playbackRate: 1 }, 'initialDelivery')
  tell(null, 'onReady')
  // The first answer ended the greetings, so this time adds none.
  vi.advanceTimersByTime(500)
  expect(said).toEqual(['greeting', 'greeting', 'addEventListener'])
  expect(reports).toEqual(['ready'])
})

test('between reports the time runs on at the rate, but not in a pause or past the end', () => {
  const { talk, tell } = startTalk()
  // advanceTimersByTime returns vi, which is truthy, so the result is the time.
  const after = (ms: number) => vi.advanceTimersByTime(ms) && talk.getCurrentTime()
  tell({ playerState: 1, currentTime: 10, duration: 20 })
  expect(after(1000)).toBe(11)
  // The time is set to 11 before the rate changes, so the next second adds 2.
  tell({ playbackRate: 2 })
  expect(after(1000)).toBe(13)
  tell({ playerState: 2 })
  expect(after(1000)).toBe(13)
  tell({ playerState: 1 })
  // 13 and 60 seconds at double rate would make 133; the duration caps it at 20.
  expect(after(60_000)).toBe(20)
})

test('what is no value of a player changes nothing', () => {
  const { talk, reports, tell } = startTalk()
  for (const text of ['', 'null', '5', '{"event":"infoDelivery"}']) talk.hear(text)
  // 'constructor' would find something in a plain object, but finds nothing in a Map.
  tell({ currentTime: '9', duration: -1, playerState: 'constructor', playbackRate: 0 })
  expect([talk.getCurrentTime(), talk.duration, reports]).toEqual([0, 0, []])
})
