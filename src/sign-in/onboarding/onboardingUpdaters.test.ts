/*
 * Runs the step updates against the real global state and checks which step remains and whether
 * the account is stamped as onboarded.
 */
import { beforeEach, expect, test } from 'vitest'
import { OnboardingStep } from '#/foundations/screenEnums'
import { getNextStep, updateMobileOnboardingStep } from '#/sign-in/onboarding/onboardingUpdaters'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const { Welcome, Extension, MobileApp, Ready, New } = OnboardingStep

const getPersistent = () => globalState.getState().persistent

// The state is shared by the whole module, so each case has to start from an empty one, with a
// handler that adds nothing.
beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test.each([
  [[Welcome, Extension, Welcome], Extension],
  [[Ready, Ready], Ready],
  // Not among the phone's steps: it counts as standing before all of them.
  [[MobileApp, Welcome], Welcome],
])('of the steps %s, %s stays', async (steps, kept) => {
  // Awaited one by one, since each update is judged against the step that the one before it left.
  for (const step of steps) {
    await updateMobileOnboardingStep(step)
  }
  const { mobileOnboardingStep, onboardedAt } = getPersistent()
  expect(mobileOnboardingStep).toBe(kept)
  // The stamp has to be there for Ready and missing for any other step.
  expect(Boolean(onboardedAt)).toBe(kept === Ready)
})

test('the steps lead through the phone pages to the app', () => {
  expect([Welcome, Extension, Ready, New].map(getNextStep)).toEqual([Extension, Ready, New, New])
})
