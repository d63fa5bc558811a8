import { queueJob } from '#/documents/create/queueJob'
import { JobType } from '#/foundations/documents/documentEnums'
import {
  clearNotificationsBadge,
  registerForPushNotificationsAsync,
} from '#/platform/notifications'
import { updateState } from '#/store/state/updateState'
import { background } from '#/syncing/gates/background'

/** About half a minute, in which the server builds the first digest. */
const POLLS_FOR_DIGEST = 20

export async function toggleDailyDigest(): Promise<void> {
  const token = await registerForPushNotificationsAsync()
  if (token) {
    await saveMobileNotificationToken(token)
  }
  void clearNotificationsBadge()
  await updateState(
    ({ persistent: { settings } }) => {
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

/** Tells the server where to send the digest's notification. */
export async function saveMobileNotificationToken(token: string): Promise<void> {
  await updateState(
    ({ persistent }) => {
      persistent.mobileNotificationToken = token
    },
    { eventName: 'mobile-notification-token-updated', userInteraction: null, isUndoable: false },
  )
}
