export interface NotificationTap {
  title: string | null
  body: string | null
}

export interface Notifications {
  /** Notifications that arrive while the app is in front are shown and heard like all others. */
  showNotificationsInFront(): void
  /** Also told of the tap that started the app. Returns the function that ends the subscription. */
  onNotificationTap(listener: (notification: NotificationTap) => void): () => void
}
