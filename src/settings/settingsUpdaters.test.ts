import { beforeAll, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import {
  removeRedactedOpenAIApiKey,
  saveRedactedOpenAIApiKey,
  updateDefaultPageSetting,
} from '#/settings/settingsUpdaters'
import { globalState } from '#/store/state/globalState'

let library: TestLibrary
beforeAll(async () => {
  library = await startTestLibrary()
})

const getSettings = () => globalState.getState().persistent.settings

test.each([
  ['secret-1234', '•••••••1234'],
  ['wxyz', '••••'],
])('of the key %s only %s is stored or sent', async (key, mask) => {
  await saveRedactedOpenAIApiKey(key)
  await saveRedactedOpenAIApiKey('')
  expect(getSettings().openai?.apiKey).toBe(mask)
  expect(JSON.stringify(library.sentEvents)).not.toContain(key)
  await removeRedactedOpenAIApiKey()
  expect(getSettings().openai?.apiKey).toBeUndefined()
})

test('the toast of a new default page takes it back', async () => {
  await updateDefaultPageSetting('feed', { userInteraction: 'tap', showToast: false })
  await updateDefaultPageSetting('home', { userInteraction: 'tap', showToast: true })
  expect(library.toasts).toEqual(['Default page updated'])
  await library.pressToastButton()
  expect(getSettings().defaultPage).toBe('feed')
})
