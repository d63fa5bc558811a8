/*
 * Holds the writes that onboarding makes to the account: the step reached and the dates of the
 * help documents. A step is stored only if it doesn't stand before the stored one in the given
 * order, and storing Ready also sets onboardedAt.
 */
import { updateDocuments } from '#/documents/updateDocument'
import {
  DISCOVER_MARLOWICK_DOC_URL,
  FAQ_DOC_URL,
  ONBOARDING_DOC_URL,
} from '#/foundations/build/appConstants'
import { MobileOnboardingStepOrder, OnboardingStep } from '#/foundations/screenEnums'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'

/**
 * Past the end the lookup is undefined and New is returned. A step outside the order has index -1,
 * so it leads to the first step.
 */
export const getNextStep = (step: OnboardingStep): OnboardingStep =>
  MobileOnboardingStepOrder[MobileOnboardingStepOrder.indexOf(step) + 1] ?? OnboardingStep.New

export const updateMobileOnboardingStep = (step: OnboardingStep): Promise<void> =>
  storeStep('mobileOnboardingStep', step, {
    order: MobileOnboardingStepOrder,
    eventName: 'mobile-onboarding-step-updated',
  })

/** The last page stamps the account as onboarded. */
export async function storeStep(
  key: 'mobileOnboardingStep' | 'onboardingStep',
  step: OnboardingStep,
  { order, eventName }: { order: OnboardingStep[]; eventName: string },
): Promise<void> {
  await updateState(
    ({ persistent }) => {
      const stored = persistent[key]
      // Another device may be further: a stored step never moves back.
      if (stored && order.indexOf(step) < order.indexOf(stored)) {
        // With Extension stored, Welcome ends here, before anything is assigned. An equal step
        // goes through.
        throw new CancelStateUpdate()
      }
      persistent[key] = step
      if (step === OnboardingStep.Ready) {
        persistent.onboardedAt = Date.now()
      }
    },
    { eventName, userInteraction: null, isUndoable: false },
  )
}

/** The help documents then stand on top of the new library. */
export async function bumpHelpDocDatesToNow(): Promise<void> {
  // Taken once, so that all the matched documents get the same date.
  const now = Date.now()
  const urls = [ONBOARDING_DOC_URL, DISCOVER_MARLOWICK_DOC_URL, FAQ_DOC_URL]
  await updateDocuments(
    { selector: { url: { $in: urls } } },
    (document) => {
      document.saved_at = now
      document.last_status_update = now
    },
    { eventName: 'bump-help-docs-in-library', userInteraction: 'unknown', isUndoable: false },
  )
}
