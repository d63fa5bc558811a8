/*
 * Checks the sheet geometry by hand-worked numbers in a window 800 high. The first tests run
 * openHeight, keyboard and content through the same chain of functions as the live sheet, then ask
 * where its top is drawn. The release tests skip that chain and hand fixed points to chooseMove,
 * so a failure there lies in the choice and not in the measuring. Positions grow downwards, so a
 * smaller number is a higher sheet.
 */
import { describe, expect, test } from 'vitest'
import {
  chooseMove,
  getBackdropOffset,
  getBackdropStrength,
  getContentOffset,
  getDrawnTop,
  getHighestPoint,
  getKeyboardLift,
  getOpenPoint,
  getScrollRange,
  type SheetPoints,
} from '#/ui/sheet/geometry'

const WINDOW = 800

/** A sheet as it comes out of its properties and measures. */
function layOut({
  openHeight,
  scrollAllowance = 0,
  keyboardHeight = 0,
  contentHeight = 50,
}: {
  openHeight: number
  scrollAllowance?: number
  keyboardHeight?: number
  contentHeight?: number
}) {
  // The order follows the dependencies: the lift needs the open point, the highest point needs
  // both, and the scroll range needs the highest point and the lift.
  const openPoint = getOpenPoint(WINDOW, openHeight)
  const keyboardLift = getKeyboardLift(openPoint, keyboardHeight)
  const highestPoint = getHighestPoint(openPoint, scrollAllowance, keyboardLift)
  const scrollRange = getScrollRange({
    screenHeight: WINDOW,
    highestPoint,
    keyboardLift,
    keyboardHeight,
    topRowHeight: 50,
    contentHeight,
  })
  // The scroll range is 0 or negative, so scrollEnd lies at or above highestPoint: with 550 of
  // content in a sheet of 300 it is 500 - 300 = 200.
  const points = {
    openPoint,
    highestPoint,
    scrollEnd: highestPoint + scrollRange,
    bottomPoint: WINDOW,
  }
  const topAt = (position: number, isOverscrolled = false) =>
    getDrawnTop(position, points, keyboardLift, isOverscrolled)
  return { ...points, scrollRange, topAt }
}

describe('at rest', () => {
  test.each([
    ['a sheet', { openHeight: 300 }, 500],
    ['one higher than the window', { openHeight: 900 }, 20],
    ['a low one above the keyboard', { openHeight: 56, keyboardHeight: 300 }, 444],
    ['a high one with the keyboard', { openHeight: 700, keyboardHeight: 300 }, 20],
  ])('%s stands where it should', (_name, sheet, top) => {
    const { openPoint, topAt } = layOut(sheet)
    expect(topAt(openPoint)).toBe(top)
  })

  test('long content scrolls until its end stands above the keyboard', () => {
    const { scrollRange } = layOut({ openHeight: 700, keyboardHeight: 300, contentHeight: 600 })
    // Between the title row of the sheet at 20 and the keyboard at 500 there is room for 430.
    expect(scrollRange).toBe(-170)
  })
})

test('a drag meets resistance beyond both ends', () => {
  // Beyond the end, 400 of dragging are squeezed into 100 of movement: at 400 the top is drawn at
  // 400 + 300 / 400 * 100 = 475, and from 100 upwards it stays at 400.
  const short = layOut({ openHeight: 300 })
  expect(short.topAt(400)).toBe(475)
  expect(short.topAt(-1000)).toBe(400)
  expect(short.topAt(650)).toBe(650)
  // Content that was just scrolled to its top doesn't take the sheet along.
  expect(short.topAt(650, true)).toBe(550)

  // Between 200 and 500 the top stands still and the content takes the movement, held between the
  // scroll range of -300 and 0.
  const long = layOut({ openHeight: 300, contentHeight: 550 })
  expect(long.topAt(300)).toBe(500)
  expect(getContentOffset(300, long.highestPoint, long.scrollRange)).toBe(-200)
  expect(getContentOffset(-500, long.highestPoint, long.scrollRange)).toBe(long.scrollRange)
  expect(getContentOffset(600, long.highestPoint, long.scrollRange)).toBe(0)
})

/**
 * Here nothing scrolls and nothing can be raised, so three of the points coincide.
 */
const SHORT: SheetPoints = { openPoint: 500, highestPoint: 500, scrollEnd: 500, bottomPoint: 800 }
const RAISABLE: SheetPoints = { ...SHORT, highestPoint: 400, scrollEnd: 400 }
const LONG: SheetPoints = { ...SHORT, scrollEnd: 200 }

test.each([
  ['short, drawn up', SHORT, 450, -50, 'scrollEnd'],
  ['short, back where the drag began', SHORT, 500, 0, 'open'],
  ['short, a bit down', SHORT, 501, 1, 'closed'],
  ['raisable, drawn up a bit', RAISABLE, 460, -40, 'highest'],
  ['raisable, drawn down from its highest', RAISABLE, 460, 60, 'open'],
  ['raisable, drawn down below its open point', RAISABLE, 510, 110, 'closed'],
  ['long, scrolled on', LONG, 350, -80, 'glide'],
  ['long, scrolled beyond its end', LONG, 180, -80, 'scrollEnd'],
  ['long, scrolled back', LONG, 350, 80, 'scrollBack'],
  ['long, held at its end', LONG, 200, 0, 'scrollBack'],
  ['pushed out of the window', LONG, 801, 300, 'closed'],
])('%s: the release leads to the right place', (_name, points, position, drag, move) => {
  expect(chooseMove(position, drag, points, false)).toBe(move)
})

// The drag began at 350, within the content. Without the flag, 600 would lie below the open point
// of 500 and close the sheet.
test('the drag that reaches the top of the content does not close the sheet', () => {
  expect(chooseMove(600, 250, LONG, true)).toBe('highest')
})

test('the backdrop fades with the sheet and leaves when it is gone', () => {
  expect([500, 650, 800].map((position) => getBackdropStrength(position, SHORT))).toEqual([
    1, 0.5, 0,
  ])
  // The offset stays 0 until the last 100 before the bottom, then covers the full 800: halfway, at
  // 750, it is 400.
  expect([500, 700, 750, 800].map((position) => getBackdropOffset(position, 800))).toEqual([
    0, 0, 400, 800,
  ])
})
