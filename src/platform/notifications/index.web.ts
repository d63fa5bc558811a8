import type { Notifications } from './types'

/** A page that isn't open gets no notifications, and one that is shows its news itself. */
export const showNotificationsInFront: Notifications['showNotificationsInFront'] = () => {}
export const onNotificationTap: Notifications['onNotificationTap'] = () => () => {}
export const requestPushToken: Notifications['requestPushToken'] = async () => ({
  reason: 'no service',
})
export const clearNotificationsBadge: Notifications['clearNotificationsBadge'] = async () => {}
