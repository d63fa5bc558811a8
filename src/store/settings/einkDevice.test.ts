// @vitest-environment happy-dom

import { renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { device } from '#/platform/device'
import { useSetEinkDefaultSettingsIfNeeded } from '#/store/settings/einkDevice'
import { toggleHighContrast, toggleMobileIsEinkModeEnabled } from '#/store/settings/readingSettings'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

// Each case starts from the default state, with a stub for the side effects of writes. The loaded
// flag is set by hand because the hook chooses nothing before it.
beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  globalState.setState({ clientStateLoaded: true })
})

// The two devices are decided through different fields, so each row names the field and its own
// toggle.
test.each([
  ['jagar', 'isHighContrastMode', toggleHighContrast],
  ['BOOX', 'mobileIsEinkModeEnabled', toggleMobileIsEinkModeEnabled],
] as const)(
  'on %s %s is on at first, and stays off once it was switched off',
  async (name, key, toggle) => {
    vi.spyOn(device, 'hardwareName', 'get').mockReturnValue(name)
    const getSetting = () => globalState.getState().client[key]
    const firstRun = renderHook(useSetEinkDefaultSettingsIfNeeded)
    // The device check resolves after the first render, so the setting has to be waited for.
    await vi.waitFor(() => expect(getSetting()).toBe(true))
    await toggle(false)
    firstRun.unmount()

    // A second mount plays the next start of the app, with the person's false still stored.
    renderHook(useSetEinkDefaultSettingsIfNeeded)
    // A write that must not happen can't be awaited, so the test gives it 50 ms to show up.
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(getSetting()).toBe(false)
  },
)
