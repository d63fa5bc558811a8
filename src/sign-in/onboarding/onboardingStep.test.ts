/*
 * Checks the two rules for steps: which step may replace a stored one, and which step follows
 * which.
 */
import { expect, test } from 'vitest'
import { OnboardingStep } from '#/foundations/screenEnums'
import { canStoreStep, getNextStep } from '#/sign-in/onboarding/onboardingStep'

const { Welcome, Extension, MobileApp, Ready, New } = OnboardingStep

// An equal step may be stored again; Welcome over Extension would be a move back.
test.each([
  [Welcome, undefined, true],
  [Extension, Welcome, true],
  [Ready, Ready, true],
  [Welcome, Extension, false],
  // Not among the phone's steps: it counts as standing before all of them.
  [Welcome, MobileApp, true],
])('step %s over the stored %s: %s', (step, stored, canStore) => {
  expect(canStoreStep(step, stored)).toBe(canStore)
})

// New follows itself, so stepping on at the end changes nothing.
test('the steps lead through the phone pages to the app', () => {
  expect([Welcome, Extension, Ready, New].map(getNextStep)).toEqual([Extension, Ready, New, New])
})
