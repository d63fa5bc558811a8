import { beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '#/foundations/build/buildSettings'
import {
  setKindleExportFrequency,
  toggleCorvalenEmailPreferences,
  toggleDarkModeTheme,
  toggleHideLeftPanelOnEnteringReadingView,
  toggleHidePanelsOnEnteringReadingView,
  toggleHideRightPanelOnEnteringReadingView,
  toggleShouldOpenOmbrelLinksInDesktopApp,
} from '#/other-clients/settings'
import { setProfile } from '#/store/settings/settings'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import type { ClientState } from '#/store/state/stateTree'
import { updateState } from '#/store/state/updateState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'
import { type SimpleToast, toastRef } from '#/store/toasts'

const getClient = () => globalState.getState().client

let toasts: string[]

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  toasts = []
  const show = (content: unknown) => {
    toasts.push((content as SimpleToast).title)
    return () => {}
  }
  toastRef.current = { show, hide: () => {} }
})

const setClient = (values: Partial<ClientState>) =>
  updateState((state) => void Object.assign(state.client, values), { eventName: 'test' })

test.each([
  ['both from the left', toggleHidePanelsOnEnteringReadingView, [false, true], [true, true]],
  ['right alone, on', toggleHideRightPanelOnEnteringReadingView, [false, false], [false, true]],
  ['right alone, off', toggleHideRightPanelOnEnteringReadingView, [true, true], [false, false]],
  ['left alone', toggleHideLeftPanelOnEnteringReadingView, [false, true], [true, false]],
])('hidden panels: %s', async (_, toggle, [left, right], hidden) => {
  await setClient({
    hideLeftPanelOnEnteringReadingView: left,
    hideRightPanelOnEnteringReadingView: right,
  })
  await toggle({ userInteraction: 'tap' })
  const client = getClient()
  expect([
    client.hideLeftPanelOnEnteringReadingView,
    client.hideRightPanelOnEnteringReadingView,
  ]).toEqual(hidden)
})

test('the switch for the dark leaves the theme of the system', async () => {
  await setClient({ theme: 'system' })
  const seen: string[] = []
  for (let press = 0; press < 3; press++) {
    await toggleDarkModeTheme()
    seen.push(getClient().theme)
  }
  expect(seen).toEqual(['default', 'dark', 'default'])
})

test('links open in the desktop app, which is said to who wants to hear it', async () => {
  await toggleShouldOpenOmbrelLinksInDesktopApp({})
  await toggleShouldOpenOmbrelLinksInDesktopApp({ shouldShowToast: true })
  await toggleShouldOpenOmbrelLinksInDesktopApp({ shouldShowToast: true })
  expect(toasts).toHaveLength(2)
  expect(new Set(toasts)).toEqual(
    new Set(['on', 'off'].map((it) => `Open Ombrel links in desktop app turned ${it}`)),
  )
})

test('the frequency of Kindle deliveries is kept where nothing was set up yet', async () => {
  const change = { exportFrequency: 'daily', userInteraction: 'click' }
  await setKindleExportFrequency(change)
  await setKindleExportFrequency({ ...change, shouldShowToast: false })
  expect(globalState.getState().persistent.integrations).toEqual({
    kindle: { exportFrequency: 'daily' },
  })
  expect(toasts).toEqual(["Frequency set to 'daily'"])
})

test('an e-mail preference stays within its request, whatever its name', async () => {
  buildSettings.SERVER_BASE_URL = 'http://127.0.0.1:1'
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response())
  await setProfile({ email_preferences: { '../logout?': true } })
  await toggleCorvalenEmailPreferences({
    emailPreferenceKey: '../logout?',
    prettyNameForToast: 'News',
    stateUpdateOptions: {},
  })
  expect(fetched.mock.lastCall?.[0]).toMatch(
    /\/ombrel\/api\/email_preferences_toggle\/\.\.%2Flogout%3F\/false$/,
  )
  expect(getClient().profile?.email_preferences).toEqual({ '../logout?': false })
  expect(toasts).toEqual(['News turned on'])
})
