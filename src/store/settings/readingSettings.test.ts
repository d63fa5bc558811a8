/*
 * Runs the setters against the real global state and reads the client part back. Each test starts
 * from the default state, with the side effects of writes replaced by a stub. Together they cover
 * single fields, lists of categories, switches, the staff limit, the cycle of the progress display
 * and the toast.
 */
import { produce } from 'immer'
import { set } from 'lodash-es'
import { beforeEach, expect, test } from 'vitest'
import {
  setLongFormInterfaceDefaultForCategories,
  setOmbrelHorizontalMargin,
  setOmbrelTextHeight,
  setPaginationAnimationsDisabled,
  setPaginationDefaultForCategories,
  setTextDirection,
  toggleDailyReview,
  toggleHighContrast,
  toggleMobileReadingProgressButtonDisabled,
  toggleMobileShouldUseVolumeButtonsToAdvancePage,
  toggleMobileTapToShowMenusDisabled,
  toggleReadingProgressViewVariant,
  toggleShouldInvertPDFColors,
} from '#/store/settings/readingSettings'
import { setProfile } from '#/store/settings/settings'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'
import { type SimpleToast, toastRef } from '#/store/toasts'

/**
 * Fetches the state at each call, so that an assertion sees the latest write and not an earlier
 * snapshot.
 */
const getClient = () => globalState.getState().client
const getReadingSettings = () => getClient().ombrelSettings.mobile

beforeEach(() => {
  resetGlobalState()
  // Stands in for the syncing room, which provides this call in the app; it reports no side
  // effects.
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('categories are switched on and off in the lists of defaults, missing lists included', async () => {
  // 'epub' is in the default list, so it comes first and the added categories follow.
  await setPaginationDefaultForCategories(['article', 'rss'], true)
  expect(getReadingSettings().paginationOnByDefaultList).toEqual(['epub', 'article', 'rss'])
  // Removing takes out 'article' and 'epub' in one call and keeps 'rss'.
  await setPaginationDefaultForCategories(['article', 'epub'], false)
  expect(getReadingSettings().paginationOnByDefaultList).toEqual(['rss'])
  // This list has no entries by default, so the call also covers starting from nothing.
  await setLongFormInterfaceDefaultForCategories(['email'], true)
  expect(getReadingSettings().longFormInterfaceOnByDefaultList).toEqual(['email'])
})

// Each row holds a path inside the client state, the value expected there and the call that should
// set it. Toggles run without an argument, so the value is the opposite of the default: PDF
// colours are inverted at first and end as false.
test.each<[string, unknown, () => Promise<void>]>([
  [
    'ombrelSettings.mobile.arePaginationAnimationsDisabled',
    true,
    () => setPaginationAnimationsDisabled(true),
  ],
  ['ombrelSettings.mobile.pageWidth', '2XL', () => setOmbrelHorizontalMargin('2XL', {})],
  ['ombrelSettings.mobile.textHeight', '2XL', () => setOmbrelTextHeight('2XL', {})],
  ['mobileReadingProgressButtonDisabled', true, toggleMobileReadingProgressButtonDisabled],
  [
    'mobileShouldUseVolumeButtonsToScrollPages',
    true,
    toggleMobileShouldUseVolumeButtonsToAdvancePage,
  ],
  ['mobileTapToShowMenusDisabled', true, toggleMobileTapToShowMenusDisabled],
  ['shouldInvertPDFColors', false, toggleShouldInvertPDFColors],
])('%s becomes %j, and nothing else changes', async (path, value, change) => {
  const before = getClient()
  await change()
  // Comparing the whole client state with a copy that differs at one path also catches writes to
  // other fields.
  expect(getClient()).toEqual(produce(before, (draft) => void set(draft, path, value)))
})

test('a switch without a value flips, and what nobody chose counts as off', async () => {
  // Null is negated to true, a given true stays true, and the last call flips it to false.
  await toggleHighContrast()
  expect(getClient().isHighContrastMode).toBe(true)
  await toggleHighContrast(true)
  expect(getClient().isHighContrastMode).toBe(true)
  await toggleHighContrast()
  expect(getClient().isHighContrastMode).toBe(false)
})

test('the daily review is for staff', async () => {
  await setProfile({ is_staff: false })
  // An explicit true from somebody who is not staff is stored as false.
  await toggleDailyReview(true)
  expect(getClient().showDailyReview).toBe(false)
  await setProfile({ is_staff: true })
  await toggleDailyReview()
  expect(getClient().showDailyReview).toBe(true)
})

test('the display of the progress goes round', async () => {
  const seen: string[] = []
  for (let press = 0; press < 4; press++) {
    await toggleReadingProgressViewVariant()
    seen.push(getClient().mobileReadingProgressViewVariant)
  }
  // Fixes the order of the cycle, which follows the order of the enum's values; reordering the
  // enum breaks this test.
  expect(seen).toEqual(['TimeInDocument', 'Hidden', 'TimeInChunk', 'percentInDocument'])
})

test('a text direction is told once it has changed', async () => {
  const toasts: string[] = []
  const show = (content: unknown) => {
    // Keeps only the title of each toast, which is enough to count and compare them.
    toasts.push((content as SimpleToast).title)
    return () => {}
  }
  toastRef.current = { show, hide: () => {} }
  // 'ltr' is already the direction, so this call returns before the write and the toast; only the
  // second call leaves a title.
  await setTextDirection('ltr')
  await setTextDirection('rtl')
  expect(toasts).toEqual(['Text direction changed to RTL'])
})
