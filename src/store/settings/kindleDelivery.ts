/*
 * Reads the Kindle delivery settings of the account, with defaults where the integration is
 * missing.
 */
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

export function getAutoKindleEmailDelivery(state: GlobalState = globalState.getState()): boolean {
  return Boolean(state.persistent.integrations?.kindle?.isAutomaticKindleEmailEnabled)
}

export function getKindleExportFrequency(state: GlobalState = globalState.getState()): string {
  // Only null or undefined becomes 'weekly'; an empty string is passed on.
  return (state.persistent.integrations?.kindle?.exportFrequency as string | undefined) ?? 'weekly'
}
