export interface StartLink {
  url: string
}

export interface Links {
  /** Whether some app of the device takes this address. */
  canOpenAddress(url: string): Promise<boolean>
  /** Hands the address to the app that takes it: the system browser, the mail app ... */
  openAddress(url: string): Promise<void>
  /** The app's own page in the system settings; rejects where there is none. */
  openAppSettings(): Promise<void>
  /** The link that last began the app's screen, or null. The same object is the same press of it. */
  getStartLink(): Promise<StartLink | null>
  /** Links that come in while the app runs. Returns the function that ends the subscription. */
  onIncomingLink(listener: (url: string) => void): () => void
}
