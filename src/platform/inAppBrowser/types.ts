export interface InAppBrowser {
  /** Shows a web page above the app. */
  openInAppBrowser(url: string): Promise<void>
}
