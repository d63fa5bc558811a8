/*
 * Runs the settings actions against a library started afresh for each test, then reads the result
 * from the persistent settings, the events sent out and the toasts shown. The key goes through two
 * saves and a removal; the switch goes through a toggle and the button of its toast.
 */
import { beforeEach, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import {
  removeRedactedOpenAIApiKey,
  saveRedactedOpenAIApiKey,
  toggleDisableWhisperkind,
} from '#/other-clients/settings'
import { globalState } from '#/store/state/globalState'

let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
})

const getSettings = () => globalState.getState().persistent.settings

test.each([
  ['secret-1234', '•••••••1234'],
  ['wxyz', '••••'],
])('of the key %s only %s is stored or sent', async (key, mask) => {
  await saveRedactedOpenAIApiKey(key)
  // The second save must leave the mask of the first one in place; only the removal further down
  // clears it.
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
  await library.pressToastButton()
  // Falsy rather than false, because taking the switch back removes the field, as the second patch
  // below shows.
  expect(getSettings().isWhisperkindEnabled).toBeFalsy()
  expect(library.changesSentTo('settings')).toEqual([
    'add /settings/isWhisperkindEnabled',
    'remove /settings/isWhisperkindEnabled',
  ])
})
