/*
 * Shows the page in Expo's in-app browser and drops its result.
 */
import { openBrowserAsync } from 'expo-web-browser'
import type { InAppBrowser } from './types'

export const openInAppBrowser: InAppBrowser['openInAppBrowser'] = async (url) => {
  await openBrowserAsync(url)
}
