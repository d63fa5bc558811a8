/** Where a picture lies: its centre, seen from the middle of the window, and how far it is zoomed in. */
export interface PicturePlace {
  x: number
  y: number
  scale: number
}

export interface Size {
  width: number
  height: number
}

export const MAX_SCALE = 10
export const MIN_SCALE = 0.5

/** A picture let go further from its place than this closes. */
export const CLOSING_DISTANCE = 75
const INVISIBLE_DISTANCE = 300

/** The place at another scale, while the picture stays put under the point (from the window's corner). */
export function zoomAbout(
  place: PicturePlace,
  point: { x: number; y: number },
  scale: number,
  window: Size,
): PicturePlace {
  'worklet'
  const fromCentre = { x: point.x - window.width / 2, y: point.y - window.height / 2 }
  const growth = scale / place.scale
  return {
    x: fromCentre.x - (fromCentre.x - place.x) * growth,
    y: fromCentre.y - (fromCentre.y - place.y) * growth,
    scale,
  }
}

/** How large the picture is shown when it isn't zoomed. */
export function fitIntoWindow(picture: Size, window: Size): Size {
  'worklet'
  const fit = Math.min(window.width / picture.width, window.height / picture.height)
  return { width: picture.width * fit, height: picture.height * fit }
}

/** How far the picture can be moved either way before its edge comes into the window. */
export function getRoom(picture: Size, window: Size, scale: number): { x: number; y: number } {
  'worklet'
  const { width, height } = fitIntoWindow(picture, window)
  return {
    x: Math.max((width * scale - window.width) / 2, 0),
    y: Math.max((height * scale - window.height) / 2, 0),
  }
}

/** Only a picture that isn't zoomed in fades as it is dragged away. */
export function getViewerOpacity({ y, scale }: PicturePlace): number {
  'worklet'
  const distance = scale > 1 ? 0 : Math.abs(y)
  const faded = (distance - CLOSING_DISTANCE) / (INVISIBLE_DISTANCE - CLOSING_DISTANCE)
  return 1 - Math.min(Math.max(faded, 0), 1)
}
