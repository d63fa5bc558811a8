/*
 * Runs the phone's form of the push token request on mocked Expo modules and checks its answer and
 * how often the person was prompted. The mocks read one shared phone object, which each case sets
 * back and then overlays with its own traits, so the order of the cases doesn't matter.
 */
import { expect, test, vi } from 'vitest'
import type { Notifications } from './types'

// With its ending, or tests are given the browser's form.
const { requestPushToken } = await vi.importActual<Notifications>('./index.ts')

/**
 * Hoisted, because vitest moves the mocks above the other code.
 */
const phone = vi.hoisted(() => ({
  isDevice: true,
  isGranted: false,
  agrees: true,
  hasService: true,
  prompts: 0,
}))
/**
 * Copied before a case changes anything; it also sets the prompts back to 0.
 */
const FRESH = { ...phone }

// Without an `easConfig` the default project is undefined too, which the last case relies on.
vi.mock('expo-constants', () => ({ default: {} }))
vi.mock('expo-device', () => phone)
vi.mock('expo-notifications', () => ({
  AndroidImportance: {},
  setNotificationChannelAsync: async () => {},
  getPermissionsAsync: async () => ({ granted: phone.isGranted }),
  async requestPermissionsAsync() {
    phone.prompts++
    return { granted: phone.agrees }
  },
  getExpoPushTokenAsync: ({ projectId }: { projectId: string }) =>
    phone.hasService ? { data: `token of ${projectId}` } : Promise.reject(new Error('No service')),
}))

test.each([
  [{}, 'app', { token: 'token of app' }, 1],
  [{ isGranted: true }, 'app', { token: 'token of app' }, 0],
  [{ agrees: false }, 'app', { reason: 'not permitted' }, 1],
  [{ isDevice: false }, 'app', { reason: 'emulator' }, 0],
  [{ hasService: false }, 'app', { reason: 'no service' }, 1],
  [{}, undefined, { reason: 'no service' }, 0],
])('a phone with %j and the project %s answers %j', async (traits, projectId, answer, prompts) => {
  Object.assign(phone, FRESH, traits)
  expect(await requestPushToken(projectId)).toEqual(answer)
  expect(phone.prompts).toBe(prompts)
})
