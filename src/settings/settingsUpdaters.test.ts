/*
 * Checks two effects of writing settings: the change sent out for other devices, and the undo
 * offered by the toast. The test library records changes and toasts and can press the toast's
 * button.
 */
import { beforeEach, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { updateDefaultPageSetting } from '#/settings/settingsUpdaters'
import { setHasBeenShownReview } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'

let library: TestLibrary
// Started before each test, so the changes and toasts checked belong to that test's own library.
beforeEach(async () => {
  library = await startTestLibrary()
})

/**
 * A function, so that each call reads the current state, including what an undo has just put back.
 */
const getSettings = () => globalState.getState().persistent.settings

test('other devices hear that the review was asked for', async () => {
  await setHasBeenShownReview(true, { userInteraction: 'unknown' })
  expect(library.changesSentTo('hasBeenShownReview')).toEqual(['add /hasBeenShownReview'])
})

test('the toast of a new default page takes it back', async () => {
  // Gives the undo an earlier value to return to. It is silent, which is why just one toast is
  // expected below although the setting is written twice.
  await updateDefaultPageSetting('feed', { userInteraction: 'tap', showToast: false })
  await updateDefaultPageSetting('home', { userInteraction: 'tap', showToast: true })
  expect(library.toasts).toEqual(['Default page updated'])
  await library.pressToastButton()
  expect(getSettings().defaultPage).toBe('feed')
})
