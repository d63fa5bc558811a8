/*
 * Decides which onboarding step comes next and whether a step may replace the stored one, and
 * writes it if so. Both decisions rest on positions in MobileOnboardingStepOrder.
 */
import { MobileOnboardingStepOrder, OnboardingStep } from '#/foundations/screenEnums'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'

/**
 * A step outside the order gets -1, so as the stored one it blocks nothing.
 */
const positionOf = (step: OnboardingStep) => MobileOnboardingStepOrder.indexOf(step)

/** Another device may be further: a stored step never moves back. */
export const canStoreStep = (step: OnboardingStep, stored: OnboardingStep | undefined): boolean =>
  !stored || positionOf(step) >= positionOf(stored)

/** The last page stamps the account as onboarded. */
export async function updateMobileOnboardingStep(step: OnboardingStep): Promise<void> {
  await updateState(
    ({ persistent }) => {
      if (!canStoreStep(step, persistent.mobileOnboardingStep)) {
        // Thrown before the first assignment, so neither step nor stamp is touched.
        throw new CancelStateUpdate()
      }
      persistent.mobileOnboardingStep = step
      // Storing Ready again passes the check and renews the stamp.
      if (step === OnboardingStep.Ready) {
        persistent.onboardedAt = Date.now()
      }
    },
    { eventName: 'mobile-onboarding-step-updated', userInteraction: null, isUndoable: false },
  )
}

export const getNextStep = (step: OnboardingStep): OnboardingStep =>
  MobileOnboardingStepOrder[positionOf(step) + 1] ?? OnboardingStep.New
