/*
 * Runs the setters against the real state tree and compares the client settings before and after.
 * Each test starts from the default state, with the handler for side effects and user events
 * stubbed. The cases cover plain switches and values, values that are the same again, and a swipe
 * list that does not exist.
 */
import { produce } from 'immer'
import { set } from 'lodash-es'
import { beforeEach, expect, test } from 'vitest'
import {
  setIsLibraryCollapsed,
  setIsTagsCollapsed,
  setMobileSafeAreaInsets,
  setProfile,
  toggleAskToPasteUrls,
  toggleOpenLinksInApp,
  updateMobileAppIcon,
  updateSwipeAction,
} from '#/store/settings/settings'
import { globalState, resetGlobalState } from '#/store/state/globalState'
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

test.each<[string, unknown, () => Promise<void>]>([
  ['askToPasteUrls', false, toggleAskToPasteUrls],
  ['mobileAppIcon', 'AppIconClassic', () => updateMobileAppIcon('AppIconClassic')],
  ['openLinksInApp', false, toggleOpenLinksInApp],
  ['navigationSidebar.isLibraryCollapsed', true, () => setIsLibraryCollapsed(true)],
  ['navigationSidebar.isTagsCollapsed', true, () => setIsTagsCollapsed(true)],
])('%s becomes %j, and nothing else changes', async (path, value, change) => {
  const before = getClient()
  await change()
  // The expected client is the old one with just this path set, so a setter that touches a second
  // field fails. A toggle that ends at false also shows that the default was true.
  expect(getClient()).toEqual(produce(before, (draft) => void set(draft, path, value)))
})

test('a profile or insets that are the same again make no new state', async () => {
  await setProfile({ email: 'a@b', email_preferences: { news: true } })
  await setMobileSafeAreaInsets({ top: 1, left: 0, right: 0, bottom: 2 })
  const before = getClient()
  // The same values with the keys in another order: a comparison by reference or by serialized
  // text would take this for a change.
  await setProfile({ email_preferences: { news: true }, email: 'a@b' })
  await setMobileSafeAreaInsets({ top: 1, left: 0, right: 0, bottom: 2 })
  expect(getClient()).toBe(before)
})

test('only a swipe that exists can be changed', async () => {
  await updateSwipeAction('feedNew', 'left', 'DeleteDocument', {})
  // The cast gets a list name past the compiler that the config has no entry for. The setter
  // cancels, and its promise still resolves.
  await updateSwipeAction('unknownList' as 'feedNew', 'left', 'DeleteDocument', {})
  expect(getClient().swipeConfig.feedNew.left).toBe('DeleteDocument')
  expect(getClient().swipeConfig).not.toHaveProperty('unknownList')
})
