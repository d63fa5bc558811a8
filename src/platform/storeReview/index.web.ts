/*
 * Meets the interface by rejecting; being async, it does not throw synchronously.
 */
import type { StoreReview } from './types'

export const askForStoreReview: StoreReview['askForStoreReview'] = async () => {
  throw new Error('There is no app store in a browser')
}
