/*
 * Asks the platform for a push token under the build's project id and passes it on. Without a
 * token the answer's reason picks the log level: error for an emulator or a missing permission,
 * info for anything else.
 */
import { buildSettings } from '#/foundations/build/buildSettings'
import { makeLogger } from '#/foundations/logger'
import { requestPushToken } from '#/platform/notifications'

const logger = makeLogger('pushNotifications')

/** Nothing where no token can be had; the digest works without. */
export async function registerForPushNotificationsAsync(): Promise<string | undefined> {
  const answer = await requestPushToken(buildSettings.pushProjectId)
  if (answer.token !== undefined) {
    return answer.token
  }
  if (answer.reason === 'emulator') {
    logger.error('Must use physical device for Push Notifications')
  } else if (answer.reason === 'not permitted') {
    logger.error('Failed to get notification token')
  } else {
    logger.info('No push service can be reached')
  }
  return undefined
}
