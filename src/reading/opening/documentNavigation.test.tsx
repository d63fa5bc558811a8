// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { runAfterInteractions } from '#/foundations/interactions'
import {
  resetOmbrelContainerMounted,
  setOmbrelContainerMounted,
  useDocumentNavigationWithoutNavigator,
} from '#/reading/opening/documentNavigation'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'
import {
  DocumentOmbrelAnimationContextProviders,
  useDocumentOmbrelAnimatedValueContext,
  useDocumentOmbrelCurrentActiveRouteContext,
} from '#/reading/opening/overlay'
import { useFocusOnShownDocument } from '#/reading/opening/useFocusOnShownDocument'
import { openDocumentInboxActionsSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'

/**
 * Opens and closes documents through the hook that needs no navigator, then checks the overlay's
 * offset, the id that counts as open and the calls to goBack. The hook, the offset and the active
 * route are rendered under one provider, so all three work on the same shared values. Whether the
 * reading screen is mounted lives at module level and outlasts a render, so it is reset before
 * each test. Tests of what happens during a slide turn animations on before they render, because
 * the navigation functions keep the setting they were built with.
 */
const wrapper = ({ children }: { children: ReactNode }) => (
  <DocumentOmbrelAnimationContextProviders>{children}</DocumentOmbrelAnimationContextProviders>
)

const WINDOW_WIDTH = 412
// Set before the resize event, so that whatever measures anew on that event finds 412, the offset
// at which no document is shown.
Object.defineProperty(document.documentElement, 'clientWidth', { value: WINDOW_WIDTH })
window.dispatchEvent(new Event('resize'))

const goBack = vi.fn()

/** With animations off, so that a slide is over at once. */
function renderNavigation() {
  const { result } = renderHook(
    () => ({
      ...useDocumentNavigationWithoutNavigator({ canGoBack: () => true, goBack }),
      offset: useDocumentOmbrelAnimatedValueContext(),
      activeRoute: useDocumentOmbrelCurrentActiveRouteContext(),
    }),
    { wrapper },
  )
  // A snapshot of the render: later renders do not replace it, but offset and activeRoute stay
  // current because they are read through `.value`.
  return result.current
}

beforeEach(async () => {
  await startTestLibrary()
  const { client } = globalState.getState()
  globalState.setState({ client: { ...client, mobileAreAnimationsDisabled: true } })
  resetOmbrelContainerMounted()
  goBack.mockClear()
})
afterEach(cleanup)

const open = () => documentOmbrelNavigationState.getState()

test('the first document slides in once the reading screen is there, and out again for good', async () => {
  const navigation = renderNavigation()
  await act(() => navigation.navigateToDoc({ id: 'a', title: 'A' }))
  expect(open().currentlyReadingDocument).toEqual({ id: 'a', title: 'A' })
  // The record is set at once while the slide waits in the queue, so the offset is still 412.
  expect(navigation.offset.value).toBe(WINDOW_WIDTH)

  act(setOmbrelContainerMounted)
  expect(navigation.offset.value).toBe(0)

  act(navigation.navigateAwayFromDoc)
  expect(navigation.offset.value).toBe(WINDOW_WIDTH)
  expect(open()).toMatchObject({ currentlyReadingDocument: null, currentlyReadingId: null })
  // The slide began an interaction that onSlideEnd has to end; this waits until it is over.
  await new Promise<void>((resolve) => runAfterInteractions(resolve))
})

test('a document that is closed before the reading screen is there never slides in', async () => {
  const { client } = globalState.getState()
  globalState.setState({ client: { ...client, mobileAreAnimationsDisabled: false } })
  const navigation = renderNavigation()
  await act(() => navigation.navigateToDoc({ id: 'a' }))
  // Closing empties the queue of waiting slides. With no screen mounted its own slide ends
  // directly, even with animations on, so the id is null by the next line.
  act(navigation.navigateAwayFromDoc)
  expect(open().currentlyReadingId).toBeNull()
  act(setOmbrelContainerMounted)
  await new Promise<void>((resolve) => runAfterInteractions(resolve))
  expect(navigation.offset.value).toBe(WINDOW_WIDTH)
})

test('a document that is opened while the one before slides out stays open', async () => {
  const { client } = globalState.getState()
  globalState.setState({ client: { ...client, mobileAreAnimationsDisabled: false } })
  const navigation = renderNavigation()
  // No slide is waiting yet, so this only marks the screen as mounted and lets the next ones start
  // directly.
  setOmbrelContainerMounted()
  await act(() => navigation.navigateToDoc({ id: 'a' }))
  await vi.waitFor(() => expect(navigation.offset.value).toBe(0))

  act(navigation.navigateAwayFromDoc)
  // An offset above 0 shows that the slide out is running, which the next call must meet.
  await vi.waitFor(() => expect(navigation.offset.value).toBeGreaterThan(0))
  // The slide asked for here is not begun while the other runs. When that one ends at 412,
  // onSlideEnd sees that closing is no longer wanted, slides in to 0 and leaves 'b' open.
  await act(() => navigation.navigateToDoc({ id: 'b' }))
  await new Promise<void>((resolve) => runAfterInteractions(resolve))
  await vi.waitFor(() => expect(navigation.offset.value).toBe(0))
  expect(open().currentlyReadingId).toBe('b')
})

test('the menu of a row that is held while a document slides out acts on that row', async () => {
  const { client } = globalState.getState()
  globalState.setState({ client: { ...client, mobileAreAnimationsDisabled: false } })
  // This hook brings the focus back to the shown document, so it runs here to show that it leaves
  // 'row' alone after the close.
  renderHook(() => useFocusOnShownDocument('a'))
  const navigation = renderNavigation()
  setOmbrelContainerMounted()
  await act(() => navigation.navigateToDoc({ id: 'a' }))
  await act(() => setFocusedDocumentId('a', { userInteraction: null }))
  await vi.waitFor(() => expect(navigation.offset.value).toBe(0))

  act(navigation.navigateAwayFromDoc)
  await act(() => setFocusedDocumentId('row', { userInteraction: 'long-press' }))
  await act(openDocumentInboxActionsSubMenu)
  // The id is cleared only when the slide ends, so 'a' still counts as open while the menu already
  // belongs to 'row'.
  expect(open().currentlyReadingId).toBe('a')
  expect(globalState.getState().focusedDocumentId).toBe('row')
  await vi.waitFor(() => expect(open().currentlyReadingId).toBeNull())
  expect(globalState.getState().focusedDocumentId).toBe('row')
})

test('a document opens over the tabs; other screens are left first', async () => {
  const navigation = renderNavigation()
  await act(() => navigation.navigateToDoc({ id: 'a' }))
  expect(goBack).not.toHaveBeenCalled()
  // The route is read at the moment of opening, so no new render is needed. This one is not among
  // the allowed parents, unlike the tabs the provider starts with.
  navigation.activeRoute.value = 'FilteredViewDocumentListModal'
  await act(() => navigation.navigateToDoc({ id: 'b' }))
  expect(goBack).toHaveBeenCalledOnce()
})
