export interface NotificationTap {
  title: string | null
  body: string | null
}

export interface Notifications {
  /** Notifications that arrive while the app is in front are shown and heard like all others. */
  showNotificationsInFront(): void
  /** The token that the server can send this device notifications with, where there is one. */
  registerForPushNotificationsAsync(): Promise<string | undefined>
  clearNotificationsBadge(): Promise<void>
  /** Also told of the tap that started the app. Returns the function that ends the subscription. */
  onNotificationTap(listener: (notification: NotificationTap) => void): () => void
}
