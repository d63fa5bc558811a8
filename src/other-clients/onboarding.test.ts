import { beforeEach, expect, test } from 'vitest'
import { OnboardingStep } from '#/foundations/screenEnums'
import { resetOnboardingState } from '#/other-clients/onboarding'
import { updateMobileOnboardingStep } from '#/sign-in/onboarding/onboardingUpdaters'
import { setProfile } from '#/store/settings/settings'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const { Welcome, Ready } = OnboardingStep

const getPersistent = () => globalState.getState().persistent

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('only staff see the pages again', async () => {
  await updateMobileOnboardingStep(Ready)
  await resetOnboardingState()
  expect(getPersistent().mobileOnboardingStep).toBe(Ready)
  await setProfile({ is_staff: true })
  await resetOnboardingState()
  expect(getPersistent()).toMatchObject({ mobileOnboardingStep: Welcome, onboardedAt: null })
})
