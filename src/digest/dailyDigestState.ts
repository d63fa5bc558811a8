/*
 * Changes the stored state behind the digest: whether it is on, where its notification goes, and
 * how far it has been read. Each change is one `updateState` call with its own event name, and
 * none can be undone. Toggling waits for its steps in turn, while the two progress updates return
 * at once, since they are called as pages come to rest.
 */
import { registerForPushNotificationsAsync } from '#/digest/pushNotifications'
import { queueJob } from '#/documents/create/queueJob'
import { JobType } from '#/foundations/documents/documentEnums'
import { clearNotificationsBadge } from '#/platform/notifications'
import { updateState } from '#/store/state/updateState'
import { background } from '#/syncing/gates/background'

/** About half a minute, in which the server builds the first digest. */
const POLLS_FOR_DIGEST = 20

/**
 * The token is saved first, so the address is in the state before the setting changes. Without a
 * token the toggle goes ahead all the same.
 */
export async function toggleDailyDigest(): Promise<void> {
  await renewPushToken()
  void clearNotificationsBadge()
  await updateState(
    ({ persistent: { settings } }) => {
      // A setting that was never made counts as off, so the first toggle turns it on.
      settings.digest = { enabled: !settings.digest?.enabled }
    },
    { eventName: 'mobile-toggle-daily-digest', userInteraction: 'unknown', isUndoable: false },
  )
  await queueJob({
    jobType: JobType.GenerateFirstDailyDigest,
    jobArguments: {},
    options: { userInteraction: 'tap' },
  })
  void background.pollLatestState(POLLS_FOR_DIGEST)
}

export async function renewPushToken(): Promise<void> {
  const token = await registerForPushNotificationsAsync()
  // No token leaves the stored one in place.
  if (token) {
    await saveMobileNotificationToken(token)
  }
}

/** Tells the server where to send the digest's notification. */
export async function saveMobileNotificationToken(token: string): Promise<void> {
  await updateState(
    ({ persistent }) => {
      persistent.mobileNotificationToken = token
    },
    { eventName: 'mobile-notification-token-updated', userInteraction: null, isUndoable: false },
  )
}

/** The page at which the digest opens next. */
export function updateDailyDigestProgressIndex(currentIndex: number): void {
  void updateState(
    ({ persistent }) => {
      // Created only the first time; later calls move the index and keep `done`. After 0, done and
      // 5 it is 5 and still done.
      persistent.dailyDigestProgress ??= { currentIndex, done: false }
      persistent.dailyDigestProgress.currentIndex = currentIndex
    },
    { eventName: 'daily-digest-progress-index-updated', userInteraction: null, isUndoable: false },
  )
}

/** Only the server takes it back, with the next digest. */
export function setDailyDigestProgressDone(): void {
  void updateState(
    ({ persistent: { dailyDigestProgress } }) => {
      // Progress must have been noted before; `useSettling` does that ahead of this call.
      if (dailyDigestProgress) {
        dailyDigestProgress.done = true
      }
    },
    { eventName: 'set-daily-digest-progress-done', userInteraction: null, isUndoable: false },
  )
}

export async function disableDailyDigestHomeNudge(): Promise<void> {
  await updateState(
    ({ client }) => {
      client.dailyDigestHomeNudgeDisabled = true
    },
    { eventName: 'disable-daily-digest-home-nudge', userInteraction: 'unknown', isUndoable: false },
  )
}
