/*
 * Combines e-ink mode with the single display switches at reading time and writes nothing. The
 * plain getters take a state, so they serve both as selectors for the hooks and in code outside
 * components. Because the stored switches stay untouched, a person's own choices show again when
 * e-ink mode goes off.
 */
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

/**
 * How the app is to be shown, as screens read it. While e-ink mode is on, the single switches that it
 * stands for count as on. Null: not chosen yet.
 */

const isEinkModeOn = ({ client }: GlobalState): boolean => client.mobileIsEinkModeEnabled === true

/**
 * Null comes out only if e-ink mode is off and the switch itself is null; with the mode on, a
 * stored false still reads as true.
 */
export function getIsHighContrastMode(state: GlobalState): boolean | null {
  return isEinkModeOn(state) || state.client.isHighContrastMode
}

export function getAreMobileAnimationsDisabled(state: GlobalState): boolean | null {
  return isEinkModeOn(state) || state.client.mobileAreAnimationsDisabled
}

export function getArePaginationAnimationsDisabled(state: GlobalState): boolean {
  return isEinkModeOn(state) || state.client.ombrelSettings.mobile.arePaginationAnimationsDisabled
}

export function getMobileShouldUseVolumeButtonsToScrollPage(state: GlobalState): boolean {
  return isEinkModeOn(state) || state.client.mobileShouldUseVolumeButtonsToScrollPages
}

export function useMobileIsEinkModeEnabled(): boolean {
  return globalState(isEinkModeOn)
}

/**
 * Keeps null apart from false, for callers that must know whether a choice was made.
 */
export function useIsHighContrastModeWithoutDefaultValue(): boolean | null {
  return globalState(getIsHighContrastMode)
}

export function useIsHighContrastMode(): boolean {
  return useIsHighContrastModeWithoutDefaultValue() ?? false
}

export function useMobileAreAnimationsDisabledWithoutDefaultValue(): boolean | null {
  return globalState(getAreMobileAnimationsDisabled)
}

export function useMobileAreAnimationsDisabled(): boolean {
  return useMobileAreAnimationsDisabledWithoutDefaultValue() ?? false
}

export function useMobileArePaginationAnimationsDisabled(): boolean {
  return globalState(getArePaginationAnimationsDisabled)
}

export function useMobileShouldUseVolumeButtonsToScrollPage(): boolean {
  return globalState(getMobileShouldUseVolumeButtonsToScrollPage)
}
