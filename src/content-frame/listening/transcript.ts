/*
 * Marks the transcript line that matches the video's elapsed time, scrolls to it while
 * auto-scrolling is on, and asks the app to seek when a line is tapped. Elapsed times arrive
 * through the portal gate, and each one moves the mark afresh. The auto-scroll flag and the
 * summary height are shared module state, which the event handlers read or update between init and
 * destroy.
 */
import { isStill } from '#/content-frame/chrome/stillness'
import { findFirst } from '#/content-frame/findFirst'
import { portalGate } from '#/content-frame/gate'
import type { AppEvents } from '#/content-frame/messages'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { isAnythingSelected, isChoosingText } from '#/content-frame/ranges/selections'

/** Follows a video that plays above the page: the line that is being spoken is marked and shown. */

const LINES = 'span[data-qv-start]'
const SPOKEN_LINE_CLASS = 'youtube-current-teleprompter'
const SPACE_ABOVE_LINE = 50
/** The summary has then reached its new height. */
const SUMMARY_SETTLE_MS = 500

let isAutoScrollEnabled = false
let summaryHeight = 0

const getHeight = (selector: string) => document.querySelector(selector)?.clientHeight ?? 0

/**
 * Following starts switched off and waits for `setYTAutoScrolling`. The listeners are named
 * functions because destroy must pass the same references to remove them.
 */
export function initYouTubeTeleprompter(): void {
  isAutoScrollEnabled = false
  // A height measured earlier is kept; only 0 is measured again.
  summaryHeight ||= getHeight('.summary-section')
  pageEventEmitter.on('summary-container-toggled', measureSummary)
  portalGate.on('youtube-video-elapsed', onElapsedTime)
  document.addEventListener('click', seekToTappedLine)
}

export function destroyYoutubeTeleprompter(): void {
  pageEventEmitter.off('summary-container-toggled', measureSummary)
  portalGate.off('youtube-video-elapsed', onElapsedTime)
  document.removeEventListener('click', seekToTappedLine)
}

export function setYTAutoScrolling(isEnabled: boolean): void {
  isAutoScrollEnabled = isEnabled
}

export function stopFollowingTheVideo(): void {
  // The guard means the app is told once, not at each further call.
  if (isAutoScrollEnabled) {
    // At once: until the app answers, the next line would pull the reader back.
    isAutoScrollEnabled = false
    portalGate.emit('set_yt_auto_scrolling_enabled', false)
  }
}

function measureSummary(): void {
  setTimeout(() => {
    summaryHeight = getHeight('.summary-section')
  }, SUMMARY_SETTLE_MS)
}

function seekToTappedLine({ target }: MouseEvent): void {
  // A tap may land on an element nested in the line, so the nearest enclosing line is taken.
  const line = target instanceof Element && target.closest<HTMLElement>(LINES)
  // A click that leaves text selected must not move the video.
  if (line && !isAnythingSelected()) {
    portalGate.emit('seek-yt-video', { time: Number(line.dataset['qvStart']) })
  }
}

function onElapsedTime({ elapsedSeconds }: AppEvents['youtube-video-elapsed']): void {
  const lines = [...document.querySelectorAll<HTMLElement>(LINES)]
  const times = lines.map((line) => Number(line.dataset['qvStart']))
  // The old mark goes first, so before the first line's start no line is marked.
  document.querySelector(`.${SPOKEN_LINE_CLASS}`)?.classList.remove(SPOKEN_LINE_CLASS)
  const index = getCurrentTimeIndex({ times, currentTime: elapsedSeconds })
  if (index === null) {
    return
  }
  const line = lines[index]!
  line.classList.add(SPOKEN_LINE_CLASS)
  if (isAutoScrollEnabled && !isChoosingText()) {
    // With a line at 1000, a title of 80 and a summary of 200, the target is 1000 - 50 + 80 + 200
    // = 1230.
    document.scrollingElement?.scrollTo({
      top: line.offsetTop - SPACE_ABOVE_LINE + getHeight('.document-header-title') + summaryHeight,
      behavior: isStill() ? 'instant' : 'smooth',
    })
  }
}

/** Of ascending start times the last one that has been reached. */
export function getCurrentTimeIndex({
  times,
  currentTime,
}: {
  times: readonly number[]
  currentTime: number
}): number | null {
  // For times 0, 5, 9 and a current time of 6, the first later start is at index 2, so the result
  // is 1. A start equal to the current time counts as reached.
  const reached = findFirst(times.length, (index) => times[index]! > currentTime)
  return reached === 0 ? null : reached - 1
}
