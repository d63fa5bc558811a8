import { clamp } from 'lodash-es'

/** How far down the screen the text counts as read. */
const START_FRACTION = 0.2
/** What follows the text of the last chunk: the button at the end and the free space around it. */
const END_OF_DOCUMENT_HEIGHT = 520

/**
 * How much of the element has passed the start line; with a second element, how much there would be
 * with that one at the top of the screen.
 */
export function getChunkScrollDepthInMobile(
  chunkElement: Element | null | undefined,
  centeredElement?: Element | DOMRect,
): number {
  if (!chunkElement) {
    return 0
  }
  const { top, height } = chunkElement.getBoundingClientRect()
  const centeredRect =
    centeredElement instanceof Element ? centeredElement.getBoundingClientRect() : centeredElement
  return calculateScrollDepth({
    top: top - (centeredRect?.top ?? 0),
    height,
    screenHeight: innerHeight,
  })
}

export function calculateScrollDepth({
  top,
  height,
  screenHeight,
}: {
  top: number
  height: number
  screenHeight: number
}): number {
  const startLine = screenHeight * START_FRACTION
  const passed = Math.max(0, startLine - top)
  const whole = height - (screenHeight - END_OF_DOCUMENT_HEIGHT) + startLine
  // A text shorter than the screen is read as soon as it has begun.
  return whole > 0 ? clamp(passed / whole, 0, 1) : Number(passed > 0)
}
