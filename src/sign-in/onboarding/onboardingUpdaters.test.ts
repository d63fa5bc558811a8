import { beforeEach, expect, test } from 'vitest'
import { OnboardingStep } from '#/foundations/screenEnums'
import { updateOnboardingStep } from '#/other-clients/onboarding'
import { getNextStep, updateMobileOnboardingStep } from '#/sign-in/onboarding/onboardingUpdaters'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const { Welcome, Extension, MobileApp, Ready, New } = OnboardingStep

const getPersistent = () => globalState.getState().persistent

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test.each([
  [updateMobileOnboardingStep, [Welcome, Extension, Welcome], Extension],
  [updateMobileOnboardingStep, [Ready, Ready], Ready],
  // Not among the phone's steps: it counts as standing before all of them.
  [updateMobileOnboardingStep, [MobileApp, Welcome], Welcome],
  [updateOnboardingStep, [MobileApp, Extension], MobileApp],
])('%o: of the steps %s, %s stays', async (update, steps, kept) => {
  for (const step of steps) {
    await update(step)
  }
  const { mobileOnboardingStep, onboardingStep, onboardedAt } = getPersistent()
  expect(mobileOnboardingStep ?? onboardingStep).toBe(kept)
  expect(Boolean(onboardedAt)).toBe(kept === Ready)
})

test('the steps lead through the phone pages to the app', () => {
  expect([Welcome, Extension, Ready, New].map(getNextStep)).toEqual([Extension, Ready, New, New])
})
