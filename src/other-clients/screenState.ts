/*
 * Writes what the screen currently shows into the global store: open and focused ids, panels,
 * popovers, the route history and items waiting for a dialog. Setters hand the new value to
 * `updatePropertyInState`, or assign it in a callback given to `updateState`; toggles name a flag
 * and leave the flip to `toggle`. Event names stand after any spread options, so a caller can't
 * replace them. The functions don't call one another and meet only in the global state, so the
 * order of calls matters just for the route stack and the highlight trigger count, which build on
 * their earlier values.
 */
import { isEqual } from 'lodash-es'
import type { DisplayTheme } from '#/foundations/screenEnums'
import { SubMenu } from '#/foundations/screenEnums'
import type { FilteredView, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { makeOpener } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { CancelStateUpdate, updatePropertyInState, updateState } from '#/store/state/updateState'
import { SILENT, toggle } from '#/store/transientState'

/** What a client with a wide screen notes of it. Nothing of this is kept or sent. */

type CallerOptions = StateUpdateOptionsWithoutEventName

/**
 * `isUndoable: false` follows the spread, so the change stays out of undo even when the caller's
 * options ask for it.
 */
export async function setIsPdfSnapToolEnabled(
  isEnabled: boolean,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    (state) => {
      state.isPdfSnapToolEnabled = isEnabled
    },
    { ...options, eventName: 'is-pdf-snap-tool-set', isUndoable: false },
  )
}

/**
 * Needs no current value from the caller, unlike the setter above; both write the same flag, under
 * different event names.
 */
export async function toggleIsPdfSnapToolEnabled(options: CallerOptions): Promise<void> {
  await toggle('isPdfSnapToolEnabled', {
    ...options,
    eventName: 'is-pdf-snap-tool-toggled',
    isUndoable: false,
  })
}

/**
 * Null stands for no open document. `SILENT` is spread first, so the event name and the null
 * `userInteraction` win over whatever it holds under those keys.
 */
export async function setOpenDocumentId(id: string | null): Promise<void> {
  await updatePropertyInState('openDocumentId', id, {
    ...SILENT,
    eventName: 'open-document-id-updated',
    userInteraction: null,
  })
}

export async function setOpenNotebookId(id: string | null): Promise<void> {
  await updatePropertyInState('openNotebookId', id, {
    ...SILENT,
    eventName: 'open-notebook-id-updated',
    userInteraction: null,
  })
}

/**
 * Sets no `userInteraction` of its own, unlike the two setters above, so that option is left to
 * what `SILENT` brings.
 */
export async function setFocusedTagId(id: string | null): Promise<void> {
  await updatePropertyInState('focusedTagId', id, {
    ...SILENT,
    eventName: 'focused-tag-id-updated',
  })
}

export async function setFocusedFeedId(id: string | null): Promise<void> {
  await updatePropertyInState('focusedFeedId', id, {
    ...SILENT,
    eventName: 'focused-feed-id-updated',
  })
}

export async function setFocusedViewId(id: string | null): Promise<void> {
  await updatePropertyInState('focusedViewId', id, {
    ...SILENT,
    eventName: 'focused-view-id-updated',
  })
}

/**
 * Bounds the history, which would otherwise grow with each navigation.
 */
const MAX_ROUTE_STACK_LENGTH = 5

/**
 * Not a plain setter: the result depends on the routes added before, so calls have to come in the
 * order of navigation. The same route added twice in a row takes two places.
 */
export async function addRouteToNavigationStack(route: string): Promise<void> {
  await updateState(
    (state) => {
      // The newest route is last. With five routes stored, a sixth makes the array six long and
      // `slice(-5)` drops the oldest; a shorter stack is kept whole.
      state.routeStack = [...state.routeStack, route].slice(-MAX_ROUTE_STACK_LENGTH)
      // Reads the stack just written, so a route without '/filter/' becomes the value itself.
      // After '/a' and then '/filter/x', the search from the end skips the second and finds '/a'.
      // If all the stored routes are filter routes, the earlier value stays, which lets it outlive
      // its place in the stack.
      state.filterPreviousRoute =
        state.routeStack.findLast((it) => !it.includes('/filter/')) ?? state.filterPreviousRoute
    },
    { eventName: 'route-changes', isUndoable: false, userInteraction: null },
  )
}

/** A rising trigger count tells apart two requests for the same highlight. */
export async function setHighlightIdToOpenAt(
  id: string | null,
  options: CallerOptions,
): Promise<void> {
  // Clearing what is already clear makes no update and no event. A repeated id that isn't null
  // does go on, since its trigger count may have to rise.
  if (id === null && globalState.getState().highlightIdToOpenAt === null) {
    return
  }
  await updateState(
    (state) => {
      state.highlightIdToOpenAt = id
      if (options.shouldIncrementTriggerCount) {
        // A missing count is taken as 0, so the first counted request gives 1 and a second for the
        // same id gives 2: the id is equal, yet the state has changed.
        state.highlightIdToOpenAtTriggerCount = (state.highlightIdToOpenAtTriggerCount ?? 0) + 1
      } else {
        // The property goes away instead of becoming 0. A later counted request therefore starts
        // again at 1.
        delete state.highlightIdToOpenAtTriggerCount
      }
    },
    { ...options, eventName: 'set-highlight-id-to-open-at', isUndoable: false },
  )
}

/**
 * No `isUndoable` is fixed here, so the caller's options decide it, as they do for the other panel
 * functions that take options.
 */
export async function toggleAppearancePanelOpen(options: CallerOptions): Promise<void> {
  await toggle('isAppearancePanelShown', { ...options, eventName: 'appearance-panel-toggled' })
}

export async function setAppearancePanelOpen(
  isOpen: boolean,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    (state) => {
      state.isAppearancePanelShown = isOpen
    },
    { ...options, eventName: 'appearance-panel-opened' },
  )
}

export async function setVideoSettingsPanelOpen(
  isOpen: boolean,
  options: CallerOptions,
): Promise<void> {
  await updateState(
    (state) => {
      state.isVideoSettingsPanelShown = isOpen
    },
    { ...options, eventName: 'video-settings-panel-opened' },
  )
}

export async function toggleVideoSettingsPanelOpen(options: CallerOptions): Promise<void> {
  await toggle('isVideoSettingsPanelShown', {
    ...options,
    eventName: 'video-settings-panel-toggled',
  })
}

/**
 * The interaction is fixed as a click because no options are taken; the toggle below reports the
 * same event name and interaction.
 */
export async function setVideoHeaderOpen(isOpen: boolean): Promise<void> {
  await updatePropertyInState('isVideoHeaderShown', isOpen, {
    eventName: 'video-header-opened',
    userInteraction: 'click',
  })
}

export async function toggleVideoHeaderOpen(): Promise<void> {
  await toggle('isVideoHeaderShown', { eventName: 'video-header-opened', userInteraction: 'click' })
}

export async function setIsEditTagsPopoverShown(isShown: boolean): Promise<void> {
  await updatePropertyInState('isEditTagsPopoverShown', isShown, {
    eventName: 'is-edit-tags-open-updated',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

/**
 * The options may be left out. `userInteraction: null` comes after the spread, so a width change
 * is not put down to the user even if the caller names an interaction.
 */
export async function setScreenWidth(width: number, options: CallerOptions = {}): Promise<void> {
  await updatePropertyInState('screenWidth', width, {
    ...options,
    eventName: 'set-screen-width',
    isUndoable: false,
    userInteraction: null,
  })
}

export async function setWebEffectiveTheme(theme: DisplayTheme): Promise<void> {
  await updatePropertyInState('webEffectiveTheme', theme, {
    eventName: 'web-effective-theme-updated',
    isUndoable: false,
    userInteraction: null,
  })
}

export async function setOpenedAnnotationBarPopoverHighlightId(id: string | null): Promise<void> {
  await updatePropertyInState('openedAnnotationBarPopoverHighlightId', id, {
    eventName: 'opened-annotation-bar-popover-highlight-id-set',
    userInteraction: 'click',
  })
}

/**
 * Replaces the whole list; ids from an earlier call are not merged in. The array is assigned as it
 * is, without a copy, so the caller should not change it afterwards.
 */
export async function setFeedIdsToAddInFolder(
  ids: string[],
  options: CallerOptions,
): Promise<void> {
  await updateState(
    (state) => {
      state.feedIdsToAddInFolder = ids
    },
    {
      ...options,
      eventName: 'children-filtered-view-ids-to-add-in-folder-set',
      isUndoable: false,
    },
  )
}

export async function setPathNameToRedirectAfterOnboarding(path: string | null): Promise<void> {
  await updateState(
    (state) => {
      state.pathNameToRedirectAfterOnboarding = path
    },
    { eventName: 'pathname-to-redirect-after-onboarding-set', userInteraction: 'click' },
  )
}

/**
 * Marks the view and deletes nothing itself; null takes the mark away. The feed setter below works
 * alike.
 */
export async function setFilteredViewIdToDelete(id: string | null): Promise<void> {
  await updateState(
    (state) => {
      state.filteredViewIdToDelete = id
    },
    { eventName: 'view-id-to-delete-set', userInteraction: 'unknown' },
  )
}

export async function setFeedIdToDelete(id: string | null): Promise<void> {
  await updateState(
    (state) => {
      state.feedIdToDelete = id
    },
    { eventName: 'feed-id-to-delete-set', userInteraction: 'unknown' },
  )
}

/**
 * `makeOpener` runs once, when the module loads, and what it returns is the exported opener. The
 * event name is thus bound here and not at each call.
 */
export const openHighlightNoteSubMenu = makeOpener(
  SubMenu.HighlightNote,
  'cmd-palette-highlight-note-sub-menu-opened',
)

export const openHighlightTagSubMenu = makeOpener(
  SubMenu.HighlightTags,
  'cmd-palette-highlight-tag-sub-menu-opened',
)

/**
 * Passing undefined clears the saved view. The key itself is required, so a caller has to say so
 * explicitly.
 */
export async function updateFocusedMobileListStateFilteredView({
  savedFilteredView,
}: {
  savedFilteredView: FilteredView | undefined
}): Promise<void> {
  await updateState(
    (state) => {
      // Compares by content: a newly built view with the same fields counts as unchanged, where
      // `===` would see a difference. Undefined over undefined is equal too.
      if (isEqual(state.mobileFocusedListState.savedFilterView, savedFilteredView)) {
        // Throwing leaves the updater before the assignment, which tells `updateState` to drop the
        // update instead of recording one that changes nothing.
        throw new CancelStateUpdate()
      }
      state.mobileFocusedListState.savedFilterView = savedFilteredView
    },
    { ...SILENT, eventName: 'mobile-focused-list-state-saved-filtered-view-updated' },
  )
}
