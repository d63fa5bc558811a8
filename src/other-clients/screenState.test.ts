/*
 * Checks the setters and toggles of screen state against the global store. One table covers the
 * plain ones and compares the whole state, so a call that changed a second key would fail. The
 * tests after it cover calls with rules of their own: a bounded route stack, a counter of repeated
 * requests and an update that must change nothing. The state is reset before each test because the
 * toggle results depend on the initial values.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  addRouteToNavigationStack,
  setAppearancePanelOpen,
  setFeedIdsToAddInFolder,
  setFeedIdToDelete,
  setFilteredViewIdToDelete,
  setFocusedFeedId,
  setFocusedTagId,
  setFocusedViewId,
  setHighlightIdToOpenAt,
  setIsEditTagsPopoverShown,
  setIsPdfSnapToolEnabled,
  setOpenDocumentId,
  setOpenedAnnotationBarPopoverHighlightId,
  setOpenNotebookId,
  setPathNameToRedirectAfterOnboarding,
  setScreenWidth,
  setVideoHeaderOpen,
  setVideoSettingsPanelOpen,
  setWebEffectiveTheme,
  toggleAppearancePanelOpen,
  toggleIsPdfSnapToolEnabled,
  toggleVideoHeaderOpen,
  toggleVideoSettingsPanelOpen,
  updateFocusedMobileListStateFilteredView,
} from '#/other-clients/screenState'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'
import { toggleAppReviewDebugMode, toggleIsMobileCPUThrottled } from '#/store/transientState'

beforeEach(() => {
  resetGlobalState()
  // Stands in for the handler of side effects, so the updates can run without the syncing code.
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

// Each row holds a key, its expected value and the call that sets it. The toggle rows rest on the
// initial state: the video header starts shown and turns false, while the panels start hidden and
// turn true.
test.each<[keyof GlobalState, unknown, () => Promise<void>]>([
  ['openDocumentId', 'a', () => setOpenDocumentId('a')],
  ['openNotebookId', 'a', () => setOpenNotebookId('a')],
  ['focusedTagId', 'a', () => setFocusedTagId('a')],
  ['focusedFeedId', 'a', () => setFocusedFeedId('a')],
  ['focusedViewId', 'a', () => setFocusedViewId('a')],
  ['feedIdToDelete', 'a', () => setFeedIdToDelete('a')],
  ['filteredViewIdToDelete', 'a', () => setFilteredViewIdToDelete('a')],
  ['feedIdsToAddInFolder', ['a'], () => setFeedIdsToAddInFolder(['a'], {})],
  [
    'openedAnnotationBarPopoverHighlightId',
    'a',
    () => setOpenedAnnotationBarPopoverHighlightId('a'),
  ],
  ['pathNameToRedirectAfterOnboarding', 'a', () => setPathNameToRedirectAfterOnboarding('a')],
  ['screenWidth', 500, () => setScreenWidth(500)],
  ['webEffectiveTheme', 'default', () => setWebEffectiveTheme('default')],
  ['isEditTagsPopoverShown', true, () => setIsEditTagsPopoverShown(true)],
  ['isMobileCPUThrottled', true, toggleIsMobileCPUThrottled],
  ['isMobileAppReviewDebugging', true, toggleAppReviewDebugMode],
  ['isVideoSettingsPanelShown', true, () => setVideoSettingsPanelOpen(true, {})],
  ['isVideoSettingsPanelShown', true, () => toggleVideoSettingsPanelOpen({})],
  ['isVideoHeaderShown', false, toggleVideoHeaderOpen],
  ['isVideoHeaderShown', false, () => setVideoHeaderOpen(false)],
  ['isAppearancePanelShown', true, () => setAppearancePanelOpen(true, {})],
  ['isAppearancePanelShown', true, () => toggleAppearancePanelOpen({})],
  ['isPdfSnapToolEnabled', true, () => setIsPdfSnapToolEnabled(true, {})],
  ['isPdfSnapToolEnabled', true, () => toggleIsPdfSnapToolEnabled({})],
])('%s becomes %j, and nothing else changes', async (key, value, set) => {
  const before = globalState.getState()
  await set()
  // Spreading the earlier state under the one new value is what proves that the other keys kept
  // theirs.
  expect(globalState.getState()).toEqual({ ...before, [key]: value })
})

test('the last five routes are kept, and the newest that is no filter page', async () => {
  // Six routes are one more than the stack keeps, so '/1' falls out. The last two are filter
  // pages, so filterPreviousRoute has to stay at '/4' and not follow the newest route.
  for (const route of ['/1', '/2', '/3', '/4', '/filter/5', '/filter/6']) {
    await addRouteToNavigationStack(route)
  }
  expect(globalState.getState()).toMatchObject({
    filterPreviousRoute: '/4',
    routeStack: ['/2', '/3', '/4', '/filter/5', '/filter/6'],
  })
})

test('asking twice for the same highlight can be told apart', async () => {
  // The id is the same both times, so the rising count is the only sign of a second request.
  await setHighlightIdToOpenAt('a', { shouldIncrementTriggerCount: true })
  await setHighlightIdToOpenAt('a', { shouldIncrementTriggerCount: true })
  expect(globalState.getState().highlightIdToOpenAtTriggerCount).toBe(2)
  await setHighlightIdToOpenAt(null, {})
  // Clearing the highlight removes the counter key altogether instead of setting it to 0.
  expect(globalState.getState()).not.toHaveProperty('highlightIdToOpenAtTriggerCount')
})

test('the same view in focus again makes no new state', async () => {
  const focus = async () => {
    // Built anew in each call, so the second view is equal to the first but not the same object,
    // and a check by reference could not recognise it.
    const savedFilteredView = { id: 'a', name: 'A', query: '*' }
    await updateFocusedMobileListStateFilteredView({ savedFilteredView })
    return globalState.getState()
  }
  const first = await focus()
  expect(first.mobileFocusedListState.savedFilterView?.id).toBe('a')
  // toBe compares identity: the second call must leave the very same state object in place, not an
  // equal copy.
  expect(await focus()).toBe(first)
})
