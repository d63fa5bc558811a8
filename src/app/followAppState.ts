import { onAppStateChange } from '#/platform/appState'
import { updatePropertyInState } from '#/store/state/updateState'
import { background } from '#/syncing/gates/background'

const CLOUD_SYNC_INTERVAL_MS = 300_000

let lastCloudSync = Date.now()

/** Tells the rest of the app when it goes to the background, and looks for news when it is back. */
export function followAppState(): () => void {
  return onAppStateChange((state) => {
    void updatePropertyInState('mobileAppState', state, {
      eventName: 'mobile-app-state-updated',
      isUndoable: false,
      shouldCreateUserEvent: false,
      userInteraction: null,
    })
    const isFocused = state === 'active'
    void background.tellStateSyncerThatAppFocusChanged(isFocused)
    const isSyncDue = Date.now() - lastCloudSync > CLOUD_SYNC_INTERVAL_MS
    if (isSyncDue) {
      lastCloudSync = Date.now()
    }
    if (isFocused) {
      void background.pollLatestState(1, isSyncDue)
    }
  })
}
