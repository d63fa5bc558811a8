export interface NotificationTap {
  title: string | null
  body: string | null
}

/** What the server can send this device notifications with, or why there is no such thing. */
export type PushTokenAnswer =
  { token: string } | { token?: undefined; reason: 'emulator' | 'not permitted' | 'no service' }

export interface Notifications {
  /** Notifications that arrive while the app is in front are shown and heard like all others. */
  showNotificationsInFront(): void
  /** Asks for the permission, if need be. `projectId` names the app to the push service. */
  requestPushToken(projectId: string | undefined): Promise<PushTokenAnswer>
  clearNotificationsBadge(): Promise<void>
  /** Also told of the tap that started the app. Returns the function that ends the subscription. */
  onNotificationTap(listener: (notification: NotificationTap) => void): () => void
}
