/*
 * Ties the app to expo-notifications: showing them in front, taps, the push token and the badge.
 * Taps come in two ways, from the live listener and as the stored last response, and one handler
 * passes on both. The token request first rules out what can't work, then asks the person, and
 * answers with a reason where no token is to be had.
 */
import Constants from 'expo-constants'
import { isDevice } from 'expo-device'
import {
  AndroidImportance,
  addNotificationResponseReceivedListener,
  clearLastNotificationResponse,
  getExpoPushTokenAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  type NotificationResponse,
  requestPermissionsAsync,
  setBadgeCountAsync,
  setNotificationChannelAsync,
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
  // The same tap can come both ways. Only a repeat right after it is dropped: A, A, B reaches the
  // listener as A, B.
  let lastHandled: string | undefined
  const handle = ({ notification }: NotificationResponse) => {
    const { identifier, content } = notification.request
    if (identifier !== lastHandled) {
      lastHandled = identifier
      // Else the next subscription, which starts with an empty `lastHandled`, would report this
      // tap again.
      clearLastNotificationResponse()
      listener({ title: content.title, body: content.body })
    }
  }
  const subscription = addNotificationResponseReceivedListener(handle)
  const first = getLastNotificationResponse()
  if (first) {
    // The listener is called here before the caller holds the function that ends the subscription.
    handle(first)
  }
  return () => subscription.remove()
}

export const requestPushToken: Notifications['requestPushToken'] = async (
  projectId = Constants.easConfig?.projectId,
) => {
  setNotificationChannelAsync('default', {
    name: 'default',
    importance: AndroidImportance.MAX,
    vibrationPattern: [0, 250, 250, 250],
    lightColor: '#FF231F7C',
  }).catch(() => {
    // Without it, notifications come on the system's own channel.
  })
  if (!isDevice) {
    return { reason: 'emulator' }
  }
  // Nobody is asked to permit what can never come.
  if (!projectId) {
    return { reason: 'no service' }
  }
  try {
    // The person is prompted only if the permission isn't there already.
    const isPermitted =
      (await getPermissionsAsync()).granted || (await requestPermissionsAsync()).granted
    return isPermitted
      ? { token: (await getExpoPushTokenAsync({ projectId })).data }
      : { reason: 'not permitted' }
  } catch {
    // Offline, or a device without a push service, as many e-ink tablets are.
    return { reason: 'no service' }
  }
}

export const clearNotificationsBadge: Notifications['clearNotificationsBadge'] = async () => {
  await setBadgeCountAsync(0)
}
