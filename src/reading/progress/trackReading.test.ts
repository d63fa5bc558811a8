/*
 * Drives trackReading on a fake clock and records what it does through its callbacks. Each test
 * reports depths, either in passing or at rest, lets time go by, and compares the saves and state
 * changes. Together they fix the difference between the place on the screen, which is saved
 * wherever the reader rests, and the place read to, which moves only when the reader seems to have
 * read or has stayed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type TrackingOptions, trackReading } from '#/reading/progress/trackReading'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * With 10,000 words, a step of 0.01 in depth is 100 words.
 */
const IN_ONE_SCROLL = {
  isReadingTracked: true,
  fastestReading: 1000,
  saveDelayMs: 2000,
  totalWords: 10_000,
}
const IN_PAGES = { ...IN_ONE_SCROLL, fastestReading: 1400, saveDelayMs: 300 }
const FINDING = { ...IN_ONE_SCROLL, isReadingTracked: false }

interface ReportedPosition {
  scrollDepth: number
  serializedPosition?: string
}

/** A text of 10,000 words that has opened in its middle, which is where the reader has come to. */
function startTracking(options: Partial<TrackingOptions> = {}, stored = { depth: 0.5 }) {
  // Saves and state changes share one list so that their order is checked too; what is noted down
  // has a list of its own.
  const log: string[] = []
  const noted: (number | null | undefined)[] = []
  const { report, ...tracker } = trackReading(
    { ...IN_ONE_SCROLL, ...options },
    {
      // Looked up at each call, so a test can change `stored.depth` later, as another device
      // would.
      getStoredDepth: () => stored.depth,
      noteScrollPosition: ({ scrollDepth }) => noted.push(scrollDepth),
      saveScrollPosition: ({ scrollDepth }) => log.push(`scrolled to ${scrollDepth}`),
      saveReadingPosition: ({ scrollDepth }) => log.push(`read to ${scrollDepth}`),
      onStateChange: (state) => log.push(state),
    },
  )
  // A place is known by its serialized position, here the depth as a string unless a test gives
  // another.
  const reportDepth = (
    { scrollDepth, serializedPosition = `${scrollDepth}` }: ReportedPosition,
    isPassing: boolean,
  ) => report({ scrollDepth, serializedPosition }, isPassing)
  // The text opens before anything is reported, at the same '0.5' that a report of depth 0.5 would
  // carry.
  tracker.startAt(0.5)
  tracker.open('0.5')
  return { tracker: { ...tracker, report: reportDepth }, log, noted }
}

test('nothing is saved while the text moves; where it comes to rest counts as read', () => {
  const { tracker, log } = startTracking()
  // 100 words in ten seconds, or 600 a minute, which is below fastestReading.
  for (let step = 1; step <= 100; step++) {
    vi.advanceTimersByTime(100)
    tracker.report({ scrollDepth: 0.5 + step / 10_000 }, true)
  }
  tracker.report({ scrollDepth: 0.51 }, false)
  // The two seconds count from the report at rest: one millisecond earlier there is still nothing.
  vi.advanceTimersByTime(1999)
  expect(log).toEqual([])
  vi.advanceTimersByTime(1)
  expect(log).toEqual(['scrolled to 0.51', 'read to 0.51'])
})

test('a new layout moves nobody: another device may have saved a later place', () => {
  const { tracker, log, noted } = startTracking()
  const layOut = () => {
    // The depth differs but the serialized position is the one already known, which is how a new
    // layout looks.
    tracker.report({ scrollDepth: 0.49, serializedPosition: '0.5' }, false)
    vi.advanceTimersByTime(2000)
  }
  layOut()
  expect([log, noted]).toEqual([[], []])
  // Real moves away and back are saved; the layout after them adds nothing.
  for (const depth of [0.48, 0.5]) {
    tracker.report({ scrollDepth: depth }, false)
    vi.advanceTimersByTime(2000)
  }
  layOut()
  expect(log).toEqual(['scrolled to 0.48', 'scrolled to 0.5'])
})

test('a place is noted down as soon as the text rests: the app may be ended any moment', () => {
  const { tracker, noted } = startTracking()
  // The passing report leaves no note, only the one at rest does.
  tracker.report({ scrollDepth: 0.505 }, true)
  tracker.report({ scrollDepth: 0.51 }, false)
  expect(noted).toEqual([0.51])
})

test.each([
  ['further up', { scrollDepth: 0.49 }, false],
  ['in passing', { scrollDepth: 0.51 }, true],
])('a place %s is kept as the place on the screen only', (_where, position, isPassing) => {
  const { tracker, log } = startTracking()
  vi.advanceTimersByTime(1000)
  tracker.report(position, isPassing)
  vi.advanceTimersByTime(60_000)
  expect(log).toEqual([`scrolled to ${position.scrollDepth}`])
})

test('whoever jumps ahead is skimming, until they settle: then they have read to there', () => {
  const { tracker, log } = startTracking()
  vi.advanceTimersByTime(1000)
  // 2,000 words within a second is skimming. The place on the screen is still saved after the
  // usual delay, while 'read to' has to wait for the return to 'reading'.
  tracker.report({ scrollDepth: 0.7 }, false)
  vi.advanceTimersByTime(2000)
  expect(log).toEqual(['skimming', 'scrolled to 0.7'])
  vi.advanceTimersByTime(60_000)
  expect(log.slice(2)).toEqual(['reading', 'read to 0.7'])
})

test('whoever looks at the end and the beginning of a text has read to where they were, unless they stay', () => {
  const { tracker, log } = startTracking({ totalWords: 4000 })
  /** In flings, as a thumb does. */
  const scroll = (from: number, to: number) => {
    // Ten flings of 600 ms each cover the distance in six seconds, and the pause after them
    // outlasts the save delay.
    for (let fling = 1; fling <= 10; fling++) {
      const end = from + ((to - from) * fling) / 10
      for (const isPassing of [true, false]) {
        vi.advanceTimersByTime(300)
        tracker.report({ scrollDepth: end }, isPassing)
      }
    }
    vi.advanceTimersByTime(3000)
  }
  scroll(0.5, 1)
  scroll(1, 0)
  const listRead = () => log.filter((it) => it.startsWith('read to'))
  expect(listRead()).toEqual([])
  vi.advanceTimersByTime(120_000)
  // Staying moves the progress even backwards, from 0.5 to 0.
  expect(listRead()).toEqual(['read to 0'])
})

test('whoever looks up a note further down has not read to there, unless they stay', () => {
  const { tracker, log } = startTracking()
  // The ten seconds before each jump are enough for the place before it to be saved.
  const jumpTo = (scrollDepth: number) => {
    vi.advanceTimersByTime(10_000)
    tracker.jump()
    tracker.report({ scrollDepth }, false)
  }
  // 0.56 is 600 words ahead. Coming back after ten seconds ends the skimming without a 'read to
  // 0.56'; after 61 seconds there, the same place counts as read.
  jumpTo(0.56)
  jumpTo(0.5)
  vi.advanceTimersByTime(2000)
  expect(log).toEqual(['skimming', 'scrolled to 0.56', 'reading', 'scrolled to 0.5'])
  jumpTo(0.56)
  vi.advanceTimersByTime(61_000)
  expect(log.slice(4)).toEqual(['skimming', 'scrolled to 0.56', 'reading', 'read to 0.56'])
})

test('whoever a note at the end leads back reads on at once', () => {
  const { tracker, log } = startTracking({ totalWords: 100_000 })
  for (const depth of [0.95, 0.5]) {
    vi.advanceTimersByTime(10_000)
    tracker.jump()
    tracker.report({ scrollDepth: depth }, true)
    tracker.report({ scrollDepth: depth }, false)
  }
  vi.advanceTimersByTime(20_000)
  // 400 words on from where the reader came back to. The two jumps of 45,000 words no longer weigh
  // on this, so the place is read without further skimming.
  tracker.report({ scrollDepth: 0.504 }, false)
  vi.advanceTimersByTime(2000)
  expect(log).toEqual([
    'skimming',
    'scrolled to 0.95',
    'scrolled to 0.5',
    'reading',
    'scrolled to 0.504',
    'read to 0.504',
  ])
})

test('whoever scrolls back from a note has not read what they pass, unless they rest there', () => {
  const { tracker, log } = startTracking()
  tracker.jump()
  tracker.report({ scrollDepth: 0.6 }, false)
  // Longer than the save delay, so the note's place is saved before the way back begins.
  vi.advanceTimersByTime(2500)
  const scrollTo = (scrollDepth: number) => {
    for (const isPassing of [true, false]) {
      vi.advanceTimersByTime(400)
      tracker.report({ scrollDepth }, isPassing)
    }
  }
  // Each stop lasts less than the two seconds of the delay, so of these places only the last is
  // saved, and only as the one on the screen.
  for (const depth of [0.57, 0.54, 0.52, 0.5]) {
    scrollTo(depth)
  }
  vi.advanceTimersByTime(2000)
  expect(log).toEqual(['skimming', 'scrolled to 0.6', 'reading', 'scrolled to 0.5'])
  scrollTo(0.52)
  vi.advanceTimersByTime(2000)
  expect(log.slice(4)).toEqual(['scrolled to 0.52', 'read to 0.52'])
})

test('whoever comes to a link by Tab has read to there once they move on, however near it is', () => {
  const { tracker, log, noted } = startTracking()
  // With `true`, even a jump of 100 words counts as skimming, and its place is neither noted nor
  // saved, however long the reader stays, until the next movement.
  tracker.jump(true)
  tracker.report({ scrollDepth: 0.51 }, true)
  tracker.report({ scrollDepth: 0.51 }, false)
  // As a search does that is opened there, and closed.
  tracker.setOptions(FINDING)
  tracker.setOptions(IN_ONE_SCROLL)
  vi.advanceTimersByTime(120_000)
  expect([log, noted]).toEqual([['skimming'], []])
  tracker.report({ scrollDepth: 0.512 }, true)
  tracker.report({ scrollDepth: 0.512 }, false)
  vi.advanceTimersByTime(2000)
  // Leaves open in which order the entries come and what else is logged.
  expect(log).toEqual(expect.arrayContaining(['scrolled to 0.512', 'read to 0.512']))
})

test('where reading is not tracked, the place on the screen is saved all the same', () => {
  const { tracker, log } = startTracking({ isReadingTracked: false })
  // 4,000 words ahead in no time, yet without tracking there is neither 'skimming' nor 'read to'.
  tracker.report({ scrollDepth: 0.9 }, false)
  vi.advanceTimersByTime(60_000)
  expect(log).toEqual(['scrolled to 0.9'])
})

test.each([
  ['reading', 0.51, ['scrolled to 0.51', 'read to 0.51']],
  ['skimming', 0.7, ['skimming', 'scrolled to 0.7']],
])('who leaves while %s has what waited saved, once', (_state, scrollDepth, saved) => {
  const { tracker, log } = startTracking()
  vi.advanceTimersByTime(1000)
  tracker.report({ scrollDepth }, false)
  // Saves at once, without the clock moving; the check a minute later shows that the pending save
  // doesn't run a second time.
  tracker.stop()
  expect(log).toEqual(saved)
  vi.advanceTimersByTime(60_000)
  expect(log).toEqual(saved)
})

test('whoever opened far from where they have read to is away until they are near again', () => {
  const { tracker, log } = startTracking()
  // Opened at 0.56 but read to 0.5, which is 600 words apart and so 'away'. At 0.54 it is 400, but
  // the state changes only after the reader has come to rest there.
  tracker.startAt(0.56, 0.5)
  tracker.report({ scrollDepth: 0.57 }, false)
  vi.advanceTimersByTime(60_000)
  tracker.report({ scrollDepth: 0.54 }, true)
  expect(log).toEqual(['away', 'scrolled to 0.57'])
  tracker.report({ scrollDepth: 0.54 }, false)
  vi.advanceTimersByTime(60_000)
  expect(log.slice(2)).toEqual(['scrolled to 0.54', 'reading', 'read to 0.54'])
})

test.each([
  ['far ahead', 0.9, ['scrolled to 0.51', 'away']],
  ['a little ahead', 0.53, ['scrolled to 0.51']],
  ['behind', 0.1, ['scrolled to 0.51', 'read to 0.51']],
])(
  'when another device has read on to %s, that is kept, and it is known who is away from there',
  (_, depth, logged) => {
    const stored = { depth: 0.5 }
    const { tracker, log } = startTracking({}, stored)
    tracker.report({ scrollDepth: 0.51 }, false)
    // The stored depth changes while the save of 0.51 still waits. That save must not pull the
    // progress back from 0.9 or 0.53, but does go ahead of 0.1. Only 0.9, which is 3,900 words
    // off, makes the reader 'away'.
    stored.depth = depth
    tracker.followStoredDepth()
    vi.advanceTimersByTime(60_000)
    expect(log).toEqual(logged)

    // 0.5 is 100 words from the screen, so whoever was away is reading again, and for the others
    // nothing changes.
    stored.depth = 0.5
    tracker.followStoredDepth()
    expect(log.slice(logged.length)).toEqual(logged.includes('away') ? ['reading'] : [])
  },
)

// The steps are a second apart: a number is a report at rest, an object sets new options. Where
// the reader is gets judged when tracking resumes, so 0.8 gives 'away' and a return to 0.51 gives
// nothing. A change of options during skimming turns it into 'away', which staying doesn't end.
test.each([
  ['a search leads far away', [FINDING, 0.8, IN_ONE_SCROLL], ['away']],
  ['a search comes back', [FINDING, 0.8, 0.51, IN_ONE_SCROLL], []],
  ['the way of reading changes', [IN_PAGES, IN_ONE_SCROLL], []],
  ['it changes after a jump', [0.63, IN_PAGES], ['skimming', 'away']],
  ['a jump is followed by a search', [0.63, FINDING, IN_ONE_SCROLL], ['skimming', 'away']],
] as const)('when %s, it is known who reads', (_what, steps, states) => {
  const { tracker, log } = startTracking()
  for (const step of steps) {
    vi.advanceTimersByTime(1000)
    if (typeof step === 'number') {
      tracker.report({ scrollDepth: step }, false)
    } else {
      tracker.setOptions(step)
    }
  }
  vi.advanceTimersByTime(120_000)
  expect(log.filter((entry) => !entry.startsWith('scrolled'))).toEqual(states)
})

test('a place that waits as the text becomes another one is no place in that', () => {
  const { tracker, log } = startTracking()
  tracker.report({ scrollDepth: 1 }, false)
  // The waiting depth of 1 belonged to 10,000 words. In a text of 50,000 it would mark the end of
  // something unread, so it is dropped.
  tracker.setOptions({ ...IN_ONE_SCROLL, totalWords: 50_000 })
  vi.advanceTimersByTime(60_000)
  expect(log).not.toContain('scrolled to 1')
  expect(log).not.toContain('read to 1')
})
