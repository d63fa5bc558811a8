import { openTab } from '#/platform/links/tabs.web'
import type { InAppBrowser } from './types'

const CLOSED_CHECK_MS = 300

export const openInAppBrowser: InAppBrowser['openInAppBrowser'] = async (url) => {
  const tab = openTab(url)
  // Nothing tells when a foreign page's tab is closed.
  while (tab && !tab.closed) await new Promise((resolve) => setTimeout(resolve, CLOSED_CHECK_MS))
}
