/**
 * Where a bottom sheet stands and what a release does. Positions are the y of the sheet's top, growing
 * downwards from the window's top. Everything here also runs on the UI thread, every frame; such a
 * function has to stand below those that it calls.
 */

/** The smallest distance between the window's top and a sheet. */
const TOP_PADDING = 20

/** Linear between the points, held beyond the first and the last; points may coincide. */
function interpolateWithin(value: number, inputs: number[], outputs: number[]): number {
  'worklet'
  const last = inputs.length - 1
  if (value <= inputs[0]!) {
    return outputs[0]!
  }
  for (let index = 1; index <= last; index++) {
    const from = inputs[index - 1]!
    const to = inputs[index]!
    if (value <= to && to > from) {
      return (
        outputs[index - 1]! +
        ((value - from) / (to - from)) * (outputs[index]! - outputs[index - 1]!)
      )
    }
  }
  return outputs[last]!
}

export interface SheetPoints {
  /** The sheet's resting point. */
  openPoint: number
  /** Up to here the sheet itself can be drawn; beyond, its content scrolls. */
  highestPoint: number
  /** Here the content is scrolled to its end. */
  scrollEnd: number
  /** Out of sight. */
  bottomPoint: number
}

export function getOpenPoint(screenHeight: number, openHeight: number): number {
  'worklet'
  return Math.max(screenHeight - openHeight, 0)
}

/** A short sheet sits on top of the keyboard, a tall one rises as far as there is room. */
export function getKeyboardLift(openPoint: number, keyboardHeight: number): number {
  'worklet'
  return Math.min(Math.abs(TOP_PADDING - openPoint), keyboardHeight)
}

export function getHighestPoint(
  openPoint: number,
  scrollAllowance: number,
  keyboardLift: number,
): number {
  'worklet'
  const allowance = Math.abs(scrollAllowance)
  return allowance === 0
    ? openPoint
    : Math.max(TOP_PADDING, openPoint - keyboardLift - allowance) + keyboardLift
}

/** How far the content can scroll: 0 when it fits, else minus the part that doesn't. */
export function getScrollRange({
  screenHeight,
  highestPoint,
  keyboardLift,
  keyboardHeight,
  topRowHeight,
  contentHeight,
}: {
  screenHeight: number
  highestPoint: number
  keyboardLift: number
  keyboardHeight: number
  topRowHeight: number
  contentHeight: number
}): number {
  'worklet'
  const innerHeight = screenHeight - Math.max(0, highestPoint - keyboardLift + topRowHeight)
  return Math.min(innerHeight - keyboardHeight - contentHeight, 0)
}

/** Where the sheet's top is drawn for the live position: dragging past an end meets resistance. */
export function getDrawnTop(
  position: number,
  { highestPoint, scrollEnd, bottomPoint }: SheetPoints,
  keyboardLift: number,
  isContentOverscrolled: boolean,
): number {
  'worklet'
  const highest = Math.max(TOP_PADDING, highestPoint)
  const top = interpolateWithin(
    position,
    [scrollEnd - 400, scrollEnd, highestPoint, bottomPoint],
    [
      Math.max(-100, highestPoint - 100),
      highest,
      highest,
      isContentOverscrolled
        ? Math.max(TOP_PADDING, highestPoint + 100)
        : Math.max(TOP_PADDING, bottomPoint),
    ],
  )
  return Math.max(TOP_PADDING, top - keyboardLift)
}

export function getContentOffset(
  position: number,
  highestPoint: number,
  scrollRange: number,
): number {
  'worklet'
  return Math.max(Math.min(position - highestPoint, 0), scrollRange)
}

/** 1 while the sheet rests open, 0 once it is gone. */
export function getBackdropStrength(position: number, { openPoint, bottomPoint }: SheetPoints) {
  'worklet'
  return interpolateWithin(position, [openPoint, bottomPoint], [1, 0])
}

/** A closed sheet's backdrop moves out of the way of touches. */
export function getBackdropOffset(position: number, bottomPoint: number): number {
  'worklet'
  return interpolateWithin(position, [bottomPoint - 100, bottomPoint], [0, bottomPoint])
}

/**
 * What a release leads to: a spring to one of the points, or a glide within the content that ends
 * where friction stops it.
 */
export type SheetMove = 'scrollEnd' | 'highest' | 'open' | 'closed' | 'glide' | 'scrollBack'

export function chooseMove(
  position: number,
  drag: number,
  { openPoint, highestPoint, scrollEnd, bottomPoint }: SheetPoints,
  isContentOverscrolled: boolean,
): SheetMove {
  'worklet'
  if (position < scrollEnd) {
    return 'scrollEnd'
  }
  if (position > bottomPoint) {
    return 'closed'
  }
  if (drag < 0) {
    return position >= highestPoint && position < openPoint ? 'highest' : 'glide'
  }
  if (position <= highestPoint && scrollEnd < highestPoint) {
    return 'scrollBack'
  }
  if (isContentOverscrolled) {
    return 'highest'
  }
  return position <= openPoint ? 'open' : 'closed'
}
