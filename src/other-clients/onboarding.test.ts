/*
 * Checks that a stored onboarding step does not move back and that the reset takes effect for a
 * staff profile only. Each test starts from a fresh global state with a stub in place of the side
 * effects.
 */
import { beforeEach, expect, test } from 'vitest'
import { OnboardingStep } from '#/foundations/screenEnums'
import { resetOnboardingState, updateOnboardingStep } from '#/other-clients/onboarding'
import { updateMobileOnboardingStep } from '#/sign-in/onboarding/onboardingUpdaters'
import { setProfile } from '#/store/settings/settings'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const { Welcome, Extension, MobileApp, Ready } = OnboardingStep

const getPersistent = () => globalState.getState().persistent

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('only staff see the pages again', async () => {
  await updateMobileOnboardingStep(Ready)
  // No staff profile is set yet, so the update is cancelled and Ready stays.
  await resetOnboardingState()
  expect(getPersistent().mobileOnboardingStep).toBe(Ready)
  await setProfile({ is_staff: true })
  await resetOnboardingState()
  expect(getPersistent()).toMatchObject({ mobileOnboardingStep: Welcome, onboardedAt: null })
})

test('the pages of a browser have an order of their own, and lead no step back', async () => {
  await updateOnboardingStep(MobileApp)
  // Extension stands before MobileApp in OnboardingStepOrder, so this call leaves the stored step
  // alone.
  await updateOnboardingStep(Extension)
  expect(getPersistent().onboardingStep).toBe(MobileApp)
})
