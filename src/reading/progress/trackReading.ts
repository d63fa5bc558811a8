import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { getWordsScrolled } from '#/reading/progress/readingPosition'
import { getWordsPerMinuteCalculator } from '#/reading/progress/readingSpeed'

const logger = makeLogger('trackReading')

const TICK_MS = 300

export interface ReadingTrackerOptions {
  /** When it is off, only the place on the screen is saved. */
  isReadingTracked: boolean
  /** Words a minute; whoever is faster is skimming. */
  fastestReading: number
  /** How long the reader has to rest at a place before it is saved. */
  saveDelayMs: number
  totalWords: number
  initialWords: number
  /** The furthest point read that is stored now. */
  getStoredDepth: () => number
  /** The reader may be torn away before the place is saved. */
  noteScrollPosition: (position: ReadingPosition) => void
  saveScrollPosition: (position: ReadingPosition) => void
  saveReadingPosition: (
    position: ReadingPosition,
    options: { allowExperienceGain: boolean },
  ) => void
  onIsReadingChange: (isReading: boolean) => void
}

export interface ReadingTracker {
  /** `isPassing`: the reader is still scrolling, so the place can't count as read. */
  report(position: ReadingPosition & { scrollDepth: number }, isPassing: boolean): void
  /** Saves what waits for the reader to rest. */
  saveNow(): void
  /** The place that waits doesn't count as read after all. */
  dropReadingSave(): void
  /** What waits is saved. */
  stop(): void
}

/** Decides which of the places that the page reports are saved, and whether they count as read. */
export function trackReading(options: ReadingTrackerOptions): ReadingTracker {
  const { isReadingTracked, fastestReading, saveDelayMs, totalWords } = options
  const calculateSpeed = getWordsPerMinuteCalculator(options.initialWords)
  let words = options.initialWords
  let isReading = isReadingTracked
  let lastPosition: ReadingPosition | undefined
  let waiting: { position: ReadingPosition; isRead: boolean } | undefined
  let saveTimer: ReturnType<typeof setTimeout> | undefined
  options.onIsReadingChange(isReading)

  const tick = () => {
    const speed = calculateSpeed(words)
    const isReadingNow = speed <= fastestReading
    if (!isReadingTracked || isReadingNow === isReading) {
      return
    }
    logger.debug('Reading speed changed', { speed: speed.toFixed(2), isReadingNow })
    isReading = isReadingNow
    options.onIsReadingChange(isReading)
    if (isReading && lastPosition) {
      // They have settled here, which may lie before the place that was read before.
      options.saveReadingPosition(lastPosition, { allowExperienceGain: false })
    }
  }
  const interval = setInterval(tick, TICK_MS)

  const saveNow = () => {
    clearTimeout(saveTimer)
    if (!waiting) {
      return
    }
    const { position, isRead } = waiting
    waiting = undefined
    options.saveScrollPosition(position)
    if (isRead && isReading) {
      options.saveReadingPosition(position, { allowExperienceGain: true })
    }
  }

  return {
    report(position, isPassing) {
      lastPosition = position
      words = getWordsScrolled(position.scrollDepth, totalWords)
      waiting = { position, isRead: !isPassing && position.scrollDepth > options.getStoredDepth() }
      if (!isPassing) {
        options.noteScrollPosition(position)
      }
      clearTimeout(saveTimer)
      saveTimer = setTimeout(saveNow, saveDelayMs)
      tick()
    },
    saveNow,
    dropReadingSave() {
      waiting &&= { ...waiting, isRead: false }
    },
    stop() {
      clearInterval(interval)
      saveNow()
    },
  }
}
