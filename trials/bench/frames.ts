import { setTimeout } from 'node:timers/promises'
import type { CDPSession, Frame, Page } from 'playwright-core'
import { SCREEN } from './reader'

const FRAME_MS = 1000 / 60
/** Three screens a second, for five seconds. */
const PIXELS_PER_MS = 2.5
const STROKES = 5
const STROKE_MS = 1000
const DISTANCE = STROKES * STROKE_MS * PIXELS_PER_MS
/** As often as a touch screen reports. */
const TOUCH_INTERVAL_MS = 8

interface DrawnFrame {
  /** When the screen asked for it, and when the main thread had laid it out and painted it. */
  askedAt: number
  doneAt: number
  offset: number
  isBlank: boolean
}

/** Runs in a page, and notes every frame until `drawnFrames` is taken away. */
function watchFrames(selector: string | undefined) {
  // Just above the bars, where new content comes in. No margin is as high as this strip.
  const [stripTop, stripBottom] = [innerHeight - 120, innerHeight - 70]
  let index = 0
  const findLowestPiece = () => {
    const pieces = document.querySelectorAll(selector!)
    // From the last one found, or the search itself would make frames late.
    for (let tries = 0; tries < pieces.length; tries++, index++) {
      const piece = pieces[index % pieces.length]!
      const { top, bottom } = piece.getBoundingClientRect()
      const isInStrip = top < stripBottom && bottom > stripTop
      if (isInStrip && piece.textContent && piece.checkVisibility({ opacityProperty: true })) {
        return piece
      }
    }
  }

  let scroller = selector ? findLowestPiece() : undefined
  while (scroller && scroller.scrollHeight < scroller.clientHeight + innerHeight) {
    scroller = scroller.parentElement ?? undefined
  }
  const frames: DrawnFrame[] = []
  Object.assign(window, { drawnFrames: frames })
  const note = (askedAt: number) => {
    const offset = scroller?.scrollTop ?? 0
    const isBlank = selector !== undefined && !findLowestPiece()
    void scheduler.postTask(
      () => frames.push({ askedAt, doneAt: performance.now(), offset, isBlank }),
      { priority: 'user-blocking' },
    )
    if (Reflect.get(window, 'drawnFrames') === frames) {
      requestAnimationFrame(note)
    }
  }
  requestAnimationFrame(note)
}

function takeFrames(): DrawnFrame[] {
  const frames = Reflect.get(window, 'drawnFrames')
  Reflect.deleteProperty(window, 'drawnFrames')
  return frames
}

/**
 * The browser goes on scrolling while a main thread is busy, so the frames are counted on that
 * thread. On time is one that is done before the next is asked for, and is not blank.
 */
function getShareOnTime(frames: DrawnFrame[]): number {
  const asked = Math.round((frames.at(-1)!.askedAt - frames[0]!.askedAt) / FRAME_MS) + 1
  const onTime = frames.filter(
    ({ askedAt, doneAt, isBlank }) => !isBlank && doneAt - askedAt <= FRAME_MS,
  )
  return onTime.length / asked
}

/** A finger doesn't wait for the page. It goes on past the top of the screen, to keep the pace even. */
async function strokeUpwards(session: CDPSession): Promise<void> {
  const sent: Promise<unknown>[] = []
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ms: number) => {
    const point = { x: SCREEN.width / 2, y: SCREEN.height * 0.7 - ms * PIXELS_PER_MS }
    const touchPoints = type === 'touchEnd' ? [] : [point]
    sent.push(session.send('Input.dispatchTouchEvent', { type, touchPoints }))
  }
  for (let stroke = 0; stroke < STROKES; stroke++) {
    const start = performance.now()
    touch('touchStart', 0)
    for (let ms = 0; ms < STROKE_MS; ) {
      await setTimeout(TOUCH_INTERVAL_MS)
      ms = performance.now() - start
      touch('touchMove', ms)
    }
    touch('touchEnd', STROKE_MS)
  }
  await Promise.all(sent)
}

/** The share of the page's own frames that are on time while the work goes on. */
export async function measureFrames(page: Page, work: () => Promise<void>): Promise<number> {
  await page.bringToFront()
  await page.evaluate(watchFrames, undefined)
  await work()
  return getShareOnTime(await page.evaluate(takeFrames))
}

export const formatShare = (share: number) => `${(Math.floor(share * 1000) / 10).toFixed(1)} %`

export interface Scroll {
  /** 0 to 1, of the thread that did worse. */
  shareOnTime: number
  blankFrames: number
  /** The longest that a frame took, on either thread. */
  longestFrameMs: number
  /** How far the content went, as a share of the finger's way. */
  shareMoved: number
}

/** Drags a finger up the screen. `pieces` selects what has to fill the screen, in `frame`. */
export async function scrollByTouch(page: Page, frame: Frame, pieces: string): Promise<Scroll> {
  await page.bringToFront()
  // The reading frame has a thread of its own, and tells the app of every step.
  const watched = [...new Set([frame, page.mainFrame()])]
  const session = await page.context().newCDPSession(page)
  for (const each of watched) {
    await each.evaluate(watchFrames, each === frame ? pieces : undefined)
  }
  await strokeUpwards(session)
  const threads = await Promise.all(watched.map((each) => each.evaluate(takeFrames)))
  await session.detach()

  const frames = threads[0]!
  return {
    shareOnTime: Math.min(...threads.map(getShareOnTime)),
    blankFrames: frames.filter(({ isBlank }) => isBlank).length,
    longestFrameMs: Math.max(...threads.flat().map(({ askedAt, doneAt }) => doneAt - askedAt)),
    shareMoved: (frames.at(-1)!.offset - frames[0]!.offset) / DISTANCE,
  }
}
