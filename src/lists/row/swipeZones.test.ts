/*
 * Fixes the numbers of the swipe geometry: thresholds, zones, the row's movement, the panel's
 * opacity and the mirrored slots. Most cases use the thresholds of one narrow window.
 */
import { describe, expect, test } from 'vitest'
import {
  getPanelOpacity,
  getRowTranslation,
  getSlotOfZone,
  getSwipeThresholds,
  getSwipeZone,
} from '#/lists/row/swipeZones'

/**
 * A quarter and a half of 360 give 90 and 180, below the limits of 100 and 300.
 */
const NARROW = getSwipeThresholds(360)

test('thresholds follow the window up to a limit', () => {
  expect(NARROW).toEqual({ rightLong: -180, right: -90, left: 90, leftLong: 180 })
  expect(getSwipeThresholds(800)).toEqual({
    rightLong: -300,
    right: -100,
    left: 100,
    leftLong: 300,
  })
})

// A threshold belongs to the zone that it opens, on both sides.
test.each([
  [-180, 'right-long'],
  [-179, 'right'],
  [-90, 'right'],
  [-89, null],
  [0, null],
  [89, null],
  [90, 'left'],
  [180, 'left-long'],
])('a row released at %i runs %s', (offset, zone) => {
  expect(getSwipeZone(offset, NARROW)).toBe(zone)
})

describe('a dragged row', () => {
  // Up to 90 the row moves 0.8 of the way; at 270 it stands at 72 + 1.2 * 180 = 288.
  test.each([
    [0, 0],
    [45, 36],
    [90, 72],
    [180, 180],
    [270, 288],
    [-90, -72],
    [-180, -180],
  ])('stands at the right distance for a finger at %i', (offset, translation) => {
    expect(getRowTranslation(offset, NARROW)).toBeCloseTo(translation)
  })

  test.each([
    [0, 0],
    [45, 0.5],
    [-45, 0.5],
    [-200, 1],
  ])('shows the panel behind it at %i', (offset, opacity) => {
    expect(getPanelOpacity(offset, NARROW)).toBeCloseTo(opacity)
  })
})

test('slots belong to the start and the end of the row', () => {
  expect(getSlotOfZone('left-long', false)).toBe('leftLong')
  expect(getSlotOfZone('left-long', true)).toBe('rightLong')
})
