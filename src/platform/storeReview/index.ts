/*
 * Asks through the system's own review request, and opens the store page if that fails.
 */
import { requestReview } from 'expo-store-review'
import { Linking } from 'react-native'
import type { StoreReview } from './types'

export const askForStoreReview: StoreReview['askForStoreReview'] = async (storePageUrl) => {
  try {
    await requestReview()
  } catch {
    await Linking.openURL(storePageUrl)
  }
}
