import {
  addNotificationResponseReceivedListener,
  clearLastNotificationResponse,
  getLastNotificationResponse,
  type NotificationResponse,
  setBadgeCountAsync,
  setNotificationHandler,
} from 'expo-notifications'
import type { Notifications } from './types'

export const showNotificationsInFront: Notifications['showNotificationsInFront'] = () =>
  setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: true,
      shouldShowList: true,
      shouldPlaySound: true,
      shouldSetBadge: false,
    }),
  })

export const onNotificationTap: Notifications['onNotificationTap'] = (listener) => {
  let lastHandled: string | undefined
  const handle = ({ notification }: NotificationResponse) => {
    const { identifier, content } = notification.request
    if (identifier !== lastHandled) {
      lastHandled = identifier
      clearLastNotificationResponse()
      listener({ title: content.title, body: content.body })
    }
  }
  const subscription = addNotificationResponseReceivedListener(handle)
  const first = getLastNotificationResponse()
  if (first) {
    handle(first)
  }
  return () => subscription.remove()
}

/** The app is not registered with a push service. */
export const registerForPushNotificationsAsync: Notifications['registerForPushNotificationsAsync'] =
  async () => undefined

export const clearNotificationsBadge: Notifications['clearNotificationsBadge'] = async () => {
  await setBadgeCountAsync(0)
}
