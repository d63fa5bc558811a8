/*
 * Checks how e-ink mode overrides the single display switches, and which brand and hardware names
 * count as e-ink screens.
 */
import { expect, test } from 'vitest'
import {
  getAreMobileAnimationsDisabled,
  getArePaginationAnimationsDisabled,
  getIsHighContrastMode,
  getMobileShouldUseVolumeButtonsToScrollPage,
} from '#/store/settings/displayModes'
import { getIsEInkDevice } from '#/store/settings/einkDevice'
import { getDefaultGlobalState } from '#/store/state/defaultState'

// Null and false give the same results: without e-ink mode the defaults show through, null for the
// first two switches and false for the others.
test.each([
  [null, [null, null, false, false]],
  [false, [null, null, false, false]],
  [true, [true, true, true, true]],
])('with e-ink mode %s the modes that it stands for are %j', (isEinkMode, modes) => {
  const state = getDefaultGlobalState()
  state.client.mobileIsEinkModeEnabled = isEinkMode
  expect([
    getIsHighContrastMode(state),
    getAreMobileAnimationsDisabled(state),
    getArePaginationAnimationsDisabled(state),
    getMobileShouldUseVolumeButtonsToScrollPage(state),
  ]).toEqual(modes)
})

// Names are compared exactly, so 'BOOX' matches and 'Boox' does not; a missing brand and name give
// false.
test.each([
  ['Onyx', 'anything', true],
  ['Other', 'BOOX', true],
  ['Other', 'jagar', true],
  ['Other', 'Boox', false],
  [null, null, false],
])('a device of %s called %s has an e-ink screen: %s', async (brand, hardwareName, isEInk) => {
  expect(await getIsEInkDevice({ brand, hardwareName })).toBe(isEInk)
})
