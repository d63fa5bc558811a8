import { createError } from '#/foundations/errors'
import { showAlert } from '#/platform/alerts'
import { openInAppBrowser } from '#/platform/inAppBrowser'
import { onIncomingLink } from '#/platform/links'

let stopWaiting = (): void => {}

/**
 * Shows a page of the server that ends in a link into the app. The first link ends the wait, and so
 * does another call. Returns what ends it early.
 */
export function openBrowserUntilLink(url: string, onLink: (link: string) => void): () => void {
  stopWaiting()
  const stop = onIncomingLink((link) => {
    stop()
    onLink(link)
  })
  stopWaiting = stop
  openInAppBrowser(url).catch((error) => {
    stop()
    showAlert("The browser couldn't be opened", createError(error).message)
  })
  return stop
}
