/*
 * Checks the distance from the bottom that placeBar returns, with and without handles in the way.
 */
import { expect, test, vi } from 'vitest'
import { placeBar } from '#/reading/annotationBar/placeBar'

const SCREEN = { width: 360, height: 640 }
const HEIGHT = 260
/**
 * On this screen the bar then spans 190 to 450 from the top, as 640 - 190 - 260 = 190.
 */
const USUAL = 190
const handleAt = (x: number, y: number) => ({
  ...{ left: x - 20, right: x + 20 },
  ...{ top: y - 24, bottom: y + 24 },
})

// A handle at y 250 covers 226 to 274. Above it the bar would start at -34, so it goes below: 640
// - 274 - 260 = 106.
test.each([
  ['beside it', [handleAt(200, 320)], USUAL],
  ['above and below it', [handleAt(320, 100), handleAt(320, 500)], USUAL],
  ['beneath its upper half', [handleAt(320, 250)], 106],
  ['beneath its lower half', [handleAt(320, 400)], 264],
  ['everywhere', [100, 220, 340, 460].map((y) => handleAt(320, y)), USUAL],
])('with handles %s, the bar finds the nearest free place', (_, handles, bottom) => {
  expect(placeBar(SCREEN, HEIGHT, handles)).toBe(bottom)
})

test.each([360, 320])('on a turned phone, %i high, the whole bar is in sight', (height) => {
  const bottom = placeBar({ width: 640, height }, HEIGHT, [])
  expect(bottom).toBeGreaterThanOrEqual(0)
  expect(bottom + HEIGHT).toBeLessThan(height)
})

test('where one reads leftwards, the bar makes way for handles at the left', async () => {
  // The module is loaded afresh, so that it sees the mocked direction rather than the one imported
  // above.
  vi.resetModules()
  vi.doMock('react-native', () => ({ I18nManager: { isRTL: true } }))
  const { placeBar } = await import('#/reading/annotationBar/placeBar')
  expect(placeBar(SCREEN, HEIGHT, [handleAt(320, 250)])).toBe(USUAL)
  expect(placeBar(SCREEN, HEIGHT, [handleAt(40, 250)])).toBe(106)
})
