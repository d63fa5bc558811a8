import { accountWork } from '#/foundations/accountWork'
import { getAppState, onAppStateChange } from '#/platform/appState'
import { onWindowReturn } from '#/platform/windowReturn'
import { globalState } from '#/store/state/globalState'
import { updatePropertyInState } from '#/store/state/updateState'
import { sendLatestChanges } from '#/syncing/foreground/unsentChanges'
import { background } from '#/syncing/gates/background'

const CLOUD_SYNC_INTERVAL_MS = 300_000
const PUSH_LIMIT_MS = 60_000

let lastCloudSync = Date.now()

/** Tells the rest of the app when it goes to the background, and looks for news when it is back. */
export function followAppState(): () => void {
  // A new screen is in front before it is drawn, and so before anybody listens here.
  const state = getAppState()
  if (state !== globalState.getState().mobileAppState) {
    onChange(state)
  }
  const stopFollowing = onAppStateChange(onChange)
  const stopWaiting = onWindowReturn(lookForNews)
  return () => {
    stopFollowing()
    stopWaiting()
  }
}

function onChange(state: ReturnType<typeof getAppState>): void {
  void updatePropertyInState('mobileAppState', state, {
    eventName: 'mobile-app-state-updated',
    isUndoable: false,
    shouldCreateUserEvent: false,
    userInteraction: null,
  })
  const isFocused = state === 'active'
  void background.tellStateSyncerThatAppFocusChanged(isFocused)
  if (isFocused) {
    lookForNews()
  }
}

function lookForNews(): void {
  // The last one lies ahead when the clock was set back. One that nobody sets may rest while a phone sleeps.
  const isSyncDue = Math.abs(Date.now() - lastCloudSync) > CLOUD_SYNC_INTERVAL_MS
  if (isSyncDue) {
    lastCloudSync = Date.now()
  }
  void background.pollLatestState(1, isSyncDue)
  void background.lookForMissingContents()
  if (globalState.getState().client.profile) {
    renewProfile().catch(() => {
      // The next return asks again.
    })
  }
}

/** Another device may have changed it. So may this one: until that is sent, the server's is the older. */
async function renewProfile(): Promise<void> {
  if ((await accountWork.run(() => sendLatestChanges(PUSH_LIMIT_MS))) === 0) {
    await background.getAndSetProfileData()
  }
}
