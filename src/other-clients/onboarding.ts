import { OnboardingStep } from '#/foundations/screenEnums'
import { storeStep } from '#/sign-in/onboarding/onboardingUpdaters'
import { CancelStateUpdate, isStaffProfile, updateState } from '#/store/state/updateState'

/** A stored step only moves forward in its order. */
export const OnboardingStepOrder: OnboardingStep[] = [
  OnboardingStep.Welcome,
  OnboardingStep.Extension,
  OnboardingStep.MobileApp,
  OnboardingStep.Ready,
  OnboardingStep.New,
]

/** The pages that an account goes through in a browser. */
export const updateOnboardingStep = (step: OnboardingStep): Promise<void> =>
  storeStep('onboardingStep', step, {
    order: OnboardingStepOrder,
    eventName: 'onboarding-step-updated',
  })

/** Lets staff see the pages again. */
export async function resetOnboardingState(): Promise<void> {
  await updateState(
    (state) => {
      if (!isStaffProfile(state)) {
        throw new CancelStateUpdate()
      }
      state.persistent.onboardingStep = OnboardingStep.Welcome
      state.persistent.mobileOnboardingStep = OnboardingStep.Welcome
      state.persistent.onboardedAt = null
    },
    { eventName: 'reset-onboarding-state', userInteraction: null, isUndoable: false },
  )
}
