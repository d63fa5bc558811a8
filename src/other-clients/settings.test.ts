/*
 * Checks the settings functions against a test library that is started anew before each test. A
 * test puts the client or profile in a known state, calls the function, then looks at the
 * resulting global state, the toasts, the sent changes or the request. Tables cover functions that
 * differ only in values; the longer tests follow several calls in a row, where each builds on the
 * state left by the one before.
 */
import { produce } from 'immer'
import { set } from 'lodash-es'
import { beforeEach, expect, test, vi } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { buildSettings } from '#/foundations/build/buildSettings'
import {
  cycleTypeface,
  getAutoKindleEmailDelivery,
  getKindleExportFrequency,
  removeRedactedOpenAIApiKey,
  saveRedactedOpenAIApiKey,
  setHasUserAuthedIntoBookstore,
  setKindleExportFrequency,
  toggleAutoKindleEmailSend,
  toggleCorvalenEmailPreferences,
  toggleDarkModeTheme,
  toggleDisableWhisperkind,
  toggleHapticFeedback,
  toggleHideLeftPanelOnEnteringReadingView,
  toggleHidePanelsOnEnteringReadingView,
  toggleHideRightPanelOnEnteringReadingView,
  toggleMobileLargeFeedView,
  toggleShouldOpenOmbrelLinksInDesktopApp,
  updateExportClipboardTemplate,
} from '#/other-clients/settings'
import { setProfile } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import type { ClientState } from '#/store/state/stateTree'

const getClient = () => globalState.getState().client
const getSettings = () => globalState.getState().persistent.settings
/**
 * `client` is replaced as a whole, so the current values are spread in first; without that, a test
 * would lose all the client state it didn't name.
 */
const setClient = (values: Partial<ClientState>) =>
  globalState.setState({ client: { ...getClient(), ...values } })

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

// Each row gives a path in the client state, the value expected there and the call that brings it
// about. The values rely on the starting state: haptics begin on, for one, so a single toggle
// gives false.
test.each<[string, unknown, () => Promise<void>]>([
  ['hasUserAuthedIntoBookstore', true, () => setHasUserAuthedIntoBookstore(true)],
  ['largeFeedView', true, () => toggleMobileLargeFeedView({})],
  ['mobileHapticsEnabled', false, toggleHapticFeedback],
  ['ombrelSettings.mobile.font', 'Atkinson Hyperlegible', cycleTypeface],
])('%s becomes %j, and nothing else changes', async (path, value, change) => {
  const before = getClient()
  await change()
  // Builds the expected state from the one before by changing a single path, then compares the
  // whole client, so a stray write elsewhere fails the row. `void` drops what `set` returns, and
  // immer takes the changed draft as the result.
  expect(getClient()).toEqual(produce(before, (draft) => void set(draft, path, value)))
})

// The pairs are left, then right: first the start, then the outcome. In the first row left is off
// and right is on; the new value is the opposite of left, so both end on. Reading the right one
// instead would turn both off.
test.each([
  ['both from the left', toggleHidePanelsOnEnteringReadingView, [false, true], [true, true]],
  ['right alone, on', toggleHideRightPanelOnEnteringReadingView, [false, false], [false, true]],
  ['right alone, off', toggleHideRightPanelOnEnteringReadingView, [true, true], [false, false]],
  ['left alone', toggleHideLeftPanelOnEnteringReadingView, [false, true], [true, false]],
])('hidden panels: %s', async (_, toggle, [left, right], hidden) => {
  setClient({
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

// 'system' is not the default theme, so the first press goes to 'default' and not to 'dark'. From
// there the presses alternate.
test('the switch for the dark leaves the theme of the system', async () => {
  setClient({ theme: 'system' })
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
  // Three toggles but two toasts, as the first call didn't ask for one. Comparing sets leaves the
  // order open, so the test doesn't depend on whether the switch starts on or off.
  await toggleShouldOpenOmbrelLinksInDesktopApp({ shouldShowToast: true })
  expect(library.toasts).toHaveLength(2)
  expect(new Set(library.toasts)).toEqual(
    new Set(['on', 'off'].map((it) => `Open Ombrel links in desktop app turned ${it}`)),
  )
})

test('deliveries to a Kindle are off and weekly until somebody sets them up', async () => {
  expect([getAutoKindleEmailDelivery(), getKindleExportFrequency()]).toEqual([false, 'weekly'])
  const change = { exportFrequency: 'daily', userInteraction: 'click' }
  await setKindleExportFrequency(change)
  // Asks for no toast, which is why the list at the end holds one frequency message and not two.
  await setKindleExportFrequency({ ...change, shouldShowToast: false })
  await toggleAutoKindleEmailSend('tap')
  expect([getAutoKindleEmailDelivery(), getKindleExportFrequency()]).toEqual([true, 'daily'])
  await toggleAutoKindleEmailSend('tap')
  expect(getAutoKindleEmailDelivery()).toBe(false)
  expect(library.toasts).toEqual([
    "Frequency set to 'daily'",
    'Automatic Delivery enabled',
    'Automatic Delivery disabled',
  ])
})

test('an e-mail preference stays within its request, whatever its name', async () => {
  // `fetch` is replaced on the next line, so nothing has to listen at this address; the URL is
  // only matched.
  buildSettings.SERVER_BASE_URL = 'http://127.0.0.1:1'
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response())
  // The preference starts as true, so the toggle stores false and sends false. The toast still
  // says 'on', because the stored value is the negative of what the user is told.
  await setProfile({ email_preferences: { '../logout?': true } })
  await toggleCorvalenEmailPreferences({
    emailPreferenceKey: '../logout?',
    prettyNameForToast: 'News',
    stateUpdateOptions: {},
  })
  // `encodeURIComponent` turns '/' into %2F and '?' into %3F but leaves dots alone. The key
  // therefore stays one path segment, and can neither climb a level nor start a query.
  expect(fetched.mock.lastCall?.[0]).toMatch(
    /\/ombrel\/api\/email_preferences_toggle\/\.\.%2Flogout%3F\/false$/,
  )
  expect(getClient().profile?.email_preferences).toEqual({ '../logout?': false })
  expect(library.toasts).toEqual(['News turned on'])
})

// The first key has 11 characters, so 7 dots and its last 4 remain. The second has just 4, and
// showing those would show the whole key, so it becomes dots throughout.
test.each([
  ['secret-1234', '•••••••1234'],
  ['wxyz', '••••'],
])('of the key %s only %s is stored or sent', async (key, mask) => {
  await saveRedactedOpenAIApiKey(key)
  // An empty key must leave the stored mask as it is; the next line would find nothing if this
  // call cleared it.
  await saveRedactedOpenAIApiKey('')
  expect(getSettings().openai?.apiKey).toBe(mask)
  expect(JSON.stringify(library.sentEvents)).not.toContain(key)
  await removeRedactedOpenAIApiKey()
  expect(getSettings().openai?.apiKey).toBeUndefined()
})

test('the assistant is switched for all devices, and the toast takes it back on all', async () => {
  await toggleDisableWhisperkind({ userInteraction: 'tap', showToast: true })
  expect([getSettings().isWhisperkindEnabled, library.toasts]).toEqual([
    true,
    ['Whisperkind (AI) enabled'],
  ])
  // The button reverts the change by removing the setting, not by storing false, hence the
  // 'remove' sent last and the check for a falsy value.
  await library.pressToastButton()
  expect(getSettings().isWhisperkindEnabled).toBeFalsy()
  expect(library.changesSentTo('settings')).toEqual([
    'add /settings/isWhisperkindEnabled',
    'remove /settings/isWhisperkindEnabled',
  ])
})

// The change is expected among those sent for 'settings', so this fails if the template is moved
// to the client state.
test('the template of copied highlights is the same on all devices', async () => {
  await updateExportClipboardTemplate('{{ title }}')
  expect(library.changesSentTo('settings')).toEqual(['add /settings/exportClipboardTemplate'])
})
