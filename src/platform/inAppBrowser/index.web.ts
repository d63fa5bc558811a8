/*
 * Hands the address to `openTab` and doesn't wait for the page.
 */
import { openTab } from '#/platform/links/tabs.web'
import type { InAppBrowser } from './types'

export const openInAppBrowser: InAppBrowser['openInAppBrowser'] = async (url) => {
  openTab(url)
}
