export interface StoreReview {
  /**
   * Asks the person to rate the app, in the app itself or, where that fails, on its store page.
   * Rejects where there is no store.
   */
  askForStoreReview(storePageUrl: string): Promise<void>
}
