export interface InAppBrowser {
  /** Shows a web page above the app; resolves when the person has closed it. */
  openInAppBrowser(url: string): Promise<void>
}
