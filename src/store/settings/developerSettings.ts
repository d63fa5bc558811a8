/*
 * Hooks that read diagnostic switches from the global state, so a component renders again when its
 * switch changes.
 */
import { globalState } from '#/store/state/globalState'
import type { MobileDeveloperSettings } from '#/store/state/stateTree'
import { isStaffProfile } from '#/store/state/updateState'

/** Diagnostics are for staff; for everybody else each is off. */
export function useMobileDeveloperSetting(name: keyof MobileDeveloperSettings): boolean {
  // The staff check comes first, so a stored true still reads as false for others.
  return globalState((state) => isStaffProfile(state) && state.client.mobileDeveloperSettings[name])
}

/**
 * This one and the next read top-level fields of the state, not `client`.
 */
export function useIsMobileAppReviewDebugging(): boolean {
  return globalState(({ isMobileAppReviewDebugging }) => isMobileAppReviewDebugging)
}

export function useIsMobileCPUThrottled(): boolean {
  return globalState(({ isMobileCPUThrottled }) => isMobileCPUThrottled)
}
