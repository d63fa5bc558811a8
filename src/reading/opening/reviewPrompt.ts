/*
 * Builds a callback that checks the server's wish and the stored mark, asks the store for a
 * review, and sets the mark only if asking did not throw. Its explanations appear in debugging
 * alone.
 */
import { useCallback } from 'react'
import { buildSettings } from '#/foundations/build/buildSettings'
import { createError } from '#/foundations/errors'
import { showAlert } from '#/platform/alerts'
import { askForStoreReview } from '#/platform/storeReview'
import { useIsMobileAppReviewDebugging } from '#/store/settings/developerSettings'
import { setHasBeenShownReview } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'

/**
 * Asks for a review in the store, once per account and only when the server wants it. In debugging
 * it asks again and explains itself.
 */
export function useMaybePromptReview(): () => Promise<void> {
  const isDebugging = useIsMobileAppReviewDebugging()
  // Without a profile this is undefined, which counts as not wanted.
  const shouldPromptReview = globalState(({ client }) => client.profile?.should_prompt_review)
  const hasBeenShownReview = globalState(({ persistent }) => persistent.hasBeenShownReview)

  return useCallback(async () => {
    const explain = (text: string) => {
      if (isDebugging) {
        showAlert(text)
      }
    }
    // Debugging lifts the limit of once per account, but not the server's say.
    if (!shouldPromptReview || (hasBeenShownReview && !isDebugging)) {
      explain(`Something went wrong. should_prompt_review = ${shouldPromptReview}`)
      return
    }
    try {
      await askForStoreReview(buildSettings.storePageUrl)
    } catch (error) {
      explain(`Review failed natively:\n${createError(error).message}`)
      // Leaving before the mark is set means that a later call can ask again.
      return
    }
    await setHasBeenShownReview(true, { userInteraction: 'unknown' })
    // Not awaited, so the callback resolves before this text appears.
    setTimeout(() => explain('Should have shown review successfully one second ago.'), 1000)
  }, [isDebugging, shouldPromptReview, hasBeenShownReview])
}
