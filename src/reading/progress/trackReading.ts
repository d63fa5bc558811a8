import type { SerializedPosition } from '#/content-frame/messages'
import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { areFarApart, getWordsScrolled } from '#/reading/progress/readingPosition'
import { getWordsPerMinuteCalculator } from '#/reading/progress/readingSpeed'

const logger = makeLogger('trackReading')

const TICK_MS = 300
/**
 * Whoever stays longer where a jump has led them goes on reading there; notes take less. So does a look at the end and
 * the beginning.
 */
const LOOKING_UP_MS = 60_000
/** Longer than between two flings. Whoever reads comes less far in that time. */
const SETTLING_MS = 5000
const FLING_WORDS = 100

/**
 * Whoever skims is reading again once they settle. Whoever is away, because the document opened far
 * from where it was read to, or a search led there, is so until they come back or say otherwise.
 */
export type ReaderState = 'reading' | 'skimming' | 'away'

export interface TrackingOptions {
  /** When it is off, only the place on the screen is saved. */
  isReadingTracked: boolean
  /** Words a minute; whoever is faster is skimming. */
  fastestReading: number
  /** How long the reader has to rest at a place before it is saved. */
  saveDelayMs: number
  totalWords: number
}

interface ReaderListeners {
  /** The furthest point read that is stored now. */
  getStoredDepth: () => number
  /** The reader may be torn away before the place is saved. */
  noteScrollPosition: (position: ReadingPosition) => void
  saveScrollPosition: (position: ReadingPosition, options: { madeAt?: number }) => void
  saveReadingPosition: (
    position: ReadingPosition,
    options: { allowExperienceGain: boolean },
  ) => void
  onStateChange: (state: ReaderState) => void
}

export interface ReadingTracker {
  /**
   * `isPassing`: the reader is still scrolling, so the place can't count as read. `hasMoved`: not only
   * the layout has changed.
   */
  report(
    position: ReadingPosition & { scrollDepth: number },
    isPassing: boolean,
    hasMoved?: boolean,
  ): void
  /** The text has opened at this place. */
  open(place: SerializedPosition | undefined): void
  /**
   * Somebody has listened on from where the text stands: it is saved, though nobody has moved it.
   *
   * @param madeAt When that was, if not now.
   */
  keepPlace(madeAt?: number): void
  /** The reader was brought to `depth`, which is no skimming. False when that is far from `readDepth`. */
  startAt(depth: number, readDepth?: number): boolean
  /**
   * The reader is led elsewhere in the text, and has not read what lies between. Whoever looks for a
   * control by the Tab key reads on, however near it is, only when they move by themselves. Until then the text
   * opens where they were before.
   */
  jump(isByTab?: boolean): void
  /** Whoever was reading, skimming or away still is. */
  setOptions(options: TrackingOptions): void
  /** To be called when it changes: another device's place is not taken back, and who is far behind it is away. */
  followStoredDepth(): void
  /** Saves what waits for the reader to rest. */
  saveNow(): void
  /** The place that waits doesn't count as read after all. */
  dropReadingSave(): void
  /** What waits is saved. */
  stop(): void
}

/** Decides which of the places that the page reports are saved, and whether they count as read. */
export function trackReading(
  initialOptions: TrackingOptions,
  { getStoredDepth, onStateChange, ...listeners }: ReaderListeners,
): ReadingTracker {
  let options = initialOptions
  let state: ReaderState = 'reading'
  let isOpen = false
  let depth = 0
  /** Where the reader was when tracking was last on. */
  let trackedDepth = 0
  let jumpedAt: number | undefined
  /** Whoever is led on from where a jump has led them may come back to where they were reading. */
  let isLedOn = false
  let tab: 'leading' | 'has led' | undefined
  /**
   * Where the text stands as the document knows it. Until the reader moves it, another device may know better, however
   * often the layout changes here.
   */
  let knownPlace: SerializedPosition | null | undefined
  let calculateSpeed = getWordsPerMinuteCalculator(0)
  let lastPosition: ReadingPosition | undefined
  let isMoving = false
  /** When the reader had last come far, and how far. */
  let moved = { at: 0, words: 0 }
  let skimmedAt = 0
  let waiting: { position: ReadingPosition; isRead: boolean } | undefined
  let saveTimer: ReturnType<typeof setTimeout> | undefined

  const countWords = (to: number) => getWordsScrolled(to, options.totalWords)
  const isFar = (from: number) => areFarApart(countWords(depth), countWords(from))

  const setState = (newState: ReaderState) => {
    if (newState !== state) {
      logger.debug('The reader is', { newState })
      state = newState
      onStateChange(state)
    }
  }

  const tick = () => {
    if (!options.isReadingTracked || state === 'away') {
      return
    }
    const now = performance.now()
    const isFast = calculateSpeed(countWords(depth)) > options.fastestReading
    if (isFast) {
      skimmedAt = now
    }
    const isElsewhere = isFar(getStoredDepth())
    const isLookingUp =
      tab !== undefined || (isElsewhere && jumpedAt !== undefined && now - jumpedAt < LOOKING_UP_MS)
    // Who turns round is slow for a moment. And further up, the place that was read to would be gone.
    const isPausing =
      depth < getStoredDepth() ? now - skimmedAt < LOOKING_UP_MS : now - moved.at < SETTLING_MS
    const isLookingRound = state === 'skimming' && (isMoving || (isElsewhere && isPausing))
    const isReading = !isFast && !isLookingUp && !isLookingRound
    const hasSettled = isReading && state === 'skimming'
    setState(isReading ? 'reading' : 'skimming')
    // Whoever is on the way back from a note only passes here, unless they come to rest.
    const isComingBack = waiting !== undefined && !isElsewhere
    if (hasSettled && lastPosition && !isComingBack) {
      // Which may lie before the place that was read before.
      listeners.saveReadingPosition(lastPosition, { allowExperienceGain: false })
    }
  }
  const interval = setInterval(tick, TICK_MS)

  const saveNow = (madeAt?: number) => {
    clearTimeout(saveTimer)
    if (!waiting) {
      return
    }
    const { position, isRead } = waiting
    waiting = undefined
    if (knownPlace === undefined) {
      knownPlace = position.serializedPosition
      listeners.saveScrollPosition(position, { madeAt })
    }
    if (isRead && state === 'reading') {
      listeners.saveReadingPosition(position, { allowExperienceGain: true })
    }
  }

  const startAt = (newDepth: number, readDepth = newDepth) => {
    saveNow()
    depth = newDepth
    trackedDepth = newDepth
    jumpedAt = undefined
    isLedOn = false
    tab = undefined
    calculateSpeed = getWordsPerMinuteCalculator(countWords(depth))
    const isNear = !isFar(readDepth)
    setState(isNear ? 'reading' : 'away')
    return isNear
  }

  const dropReadingSave = () => {
    waiting &&= { ...waiting, isRead: false }
  }

  const followStoredDepth = () => {
    const storedDepth = getStoredDepth()
    const isAhead = storedDepth > depth
    if (isAhead) {
      dropReadingSave()
    }
    const isOtherState = state === 'away' ? !isFar(storedDepth) : isAhead && isFar(storedDepth)
    if (isOpen && options.isReadingTracked && isOtherState) {
      startAt(depth, storedDepth)
    }
  }

  return {
    open(place) {
      knownPlace = place
      isOpen = true
      // It may have come while the text was being laid out.
      followStoredDepth()
    },
    keepPlace(madeAt) {
      knownPlace = undefined
      waiting ??= lastPosition && { position: lastPosition, isRead: false }
      saveNow(madeAt)
    },
    report(position, isPassing, hasMoved = false) {
      lastPosition = position
      isMoving = isPassing
      if (hasMoved || position.serializedPosition !== knownPlace) {
        knownPlace = undefined
      }
      if (tab) {
        tab = !isPassing ? 'has led' : tab === 'leading' ? tab : undefined
      }
      depth = position.scrollDepth
      if (Math.abs(countWords(depth) - moved.words) > FLING_WORDS) {
        moved = { at: performance.now(), words: countWords(depth) }
      }
      if (tab) {
        tick()
        return
      }
      const storedDepth = getStoredDepth()
      const canBeBack = options.isReadingTracked && (state === 'away' || isLedOn)
      if (canBeBack && !isPassing && !isFar(storedDepth)) {
        startAt(depth)
      }
      isLedOn &&= isPassing
      waiting = {
        position,
        isRead: options.isReadingTracked && !isPassing && depth > storedDepth,
      }
      if (!isPassing && knownPlace === undefined) {
        listeners.noteScrollPosition(position)
      }
      clearTimeout(saveTimer)
      saveTimer = setTimeout(saveNow, options.saveDelayMs)
      tick()
    },
    startAt,
    jump(isByTab = false) {
      saveNow()
      jumpedAt = performance.now()
      isLedOn = state === 'skimming'
      tab = isByTab ? 'leading' : undefined
    },
    setOptions(newOptions) {
      if (newOptions.totalWords !== options.totalWords) {
        // It has another text by now, in which the place that waits is none.
        waiting = undefined
      }
      saveNow()
      if (options.isReadingTracked) {
        trackedDepth = depth
      }
      options = newOptions
      if (options.isReadingTracked && !tab) {
        startAt(depth, state === 'reading' ? trackedDepth : getStoredDepth())
      }
    },
    followStoredDepth,
    saveNow,
    dropReadingSave,
    stop() {
      clearInterval(interval)
      saveNow()
    },
  }
}
