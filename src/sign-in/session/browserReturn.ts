import { createError } from '#/foundations/errors'
import { makeLogger } from '#/foundations/logger'
import { showAlert } from '#/platform/alerts'
import { openInAppBrowser } from '#/platform/inAppBrowser'
import { onIncomingLink } from '#/platform/links'

const logger = makeLogger('browserReturn')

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
  openInAppBrowser(url).then(
    () => logger.debug('The browser was closed'),
    (error) => {
      stop()
      showAlert("The browser couldn't be opened", createError(error).message)
    },
  )
  return stop
}
