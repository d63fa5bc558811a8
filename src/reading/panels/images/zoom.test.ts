/*
 * Checks the zoom arithmetic in a window of 400 by 800, whose middle is at (200, 400).
 */
import { expect, test } from 'vitest'
import { getRoom, getViewerOpacity, zoomAbout } from '#/reading/panels/images/zoom'

const WINDOW = { width: 400, height: 800 }

test('what lies under the fingers stays there', () => {
  // Seen from the middle this is (100, -300). Growing by 3 gives x = 100 - 100 × 3 = -200 and y =
  // -300 + 300 × 3 = 600.
  const point = { x: 300, y: 100 }
  const zoomed = zoomAbout({ x: 0, y: 0, scale: 1 }, point, 3, WINDOW)
  expect(zoomed).toEqual({ x: -200, y: 600, scale: 3 })
  expect(zoomAbout(zoomed, point, 1, WINDOW)).toEqual({ x: 0, y: 0, scale: 1 })
})

// 800 by 800 fits as 400 by 400, so at scale 3 the room is (1200 - 400) / 2 = 400 across and (1200
// - 800) / 2 = 200 down.
test.each([
  ['as wide as the window', { width: 800, height: 800 }, 3, { x: 400, y: 200 }],
  ['as high as the window', { width: 100, height: 800 }, 3, { x: 0, y: 800 }],
  ['at rest', { width: 800, height: 800 }, 1, { x: 0, y: 0 }],
])('the room of a picture %s', (_, picture, scale, room) => {
  expect(getRoom(picture, WINDOW, scale)).toEqual(room)
})

test.each([
  [75, 1, 1],
  [-300, 1, 0],
  [300, 2, 1],
])('moved by %i at scale %i, the viewer has opacity %i', (y, scale, opacity) => {
  expect(getViewerOpacity({ x: 0, y, scale })).toBe(opacity)
})
