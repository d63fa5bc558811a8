import type { DisplayTheme } from '#/foundations/screenEnums'
import type {
  StateUpdateOptions,
  StateUpdateOptionsWithoutEventName,
} from '#/foundations/stateTypes'
import { globalState, updateFocusedHighlightIdState } from '#/store/state/globalState'
import type {
  DocumentImageModalData,
  GlobalState,
  HighlightResizeState,
} from '#/store/state/stateTree'
import { CancelStateUpdate, updatePropertyInState, updateState } from '#/store/state/updateState'

/** Setters of what is on screen. None of it is kept or sent. */

type CallerOptions = StateUpdateOptionsWithoutEventName

/** For writes that leave no trace in the recorded events. */
const SILENT = {
  isUndoable: false,
  shouldCreateUserEvent: false,
  userInteraction: 'unknown',
} satisfies Partial<StateUpdateOptions>

type BooleanKey = {
  [Key in keyof GlobalState]-?: GlobalState[Key] extends boolean ? Key : never
}[keyof GlobalState]

async function toggle(key: BooleanKey, options: StateUpdateOptions): Promise<void> {
  await updateState((state) => {
    state[key] = !state[key]
  }, options)
}

/** While it is open the list behind it keeps its focus. */
let isDropdownOpen = false

export async function setFocusedDocumentId(
  id: string | null,
  options: CallerOptions,
): Promise<void> {
  if (isDropdownOpen && !options.forceIfDropdownOpen) {
    return
  }
  await updatePropertyInState('focusedDocumentId', id, {
    ...options,
    eventName: 'focused-document-id-updated',
    isUndoable: false,
    shouldCreateUserEvent: false,
  })
}

export function setFocusedHighlightId(id: string | null): void {
  updateFocusedHighlightIdState((state) => {
    state.focusedHighlightId = id
  })
}

/** A highlight whose edge is being dragged keeps the focus. */
export function unsetFocusedHighlightIdIfSafe(): void {
  if (globalState.getState().highlightResizeState.status === 'inactive') {
    setFocusedHighlightId(null)
  }
}

export async function setHighlightResizeState(
  highlightResizeState: HighlightResizeState,
): Promise<void> {
  await updatePropertyInState('highlightResizeState', highlightResizeState, {
    eventName: 'highlight-resize-state-updated',
    isUndoable: false,
    userInteraction: 'unknown',
  })
}

/** Opens the image viewer, or closes it. */
export async function setMobileDocumentImageModalData(
  data: DocumentImageModalData | null,
): Promise<void> {
  await updatePropertyInState('mobileDocumentImageModalData', data, {
    eventName: 'mobile-document-image-modal-data-updated',
    shouldCreateUserEvent: false,
    userInteraction: null,
  })
}

export async function setMobileImageModalDataLinkAction(
  data: DocumentImageModalData | null,
): Promise<void> {
  await updatePropertyInState('mobileImageModalDataLinkAction', data, {
    eventName: 'mobile-document-image-modal-data-updated',
    shouldCreateUserEvent: false,
    userInteraction: null,
  })
}

export async function setLinkActionUrl(url: string | null): Promise<void> {
  await updatePropertyInState('linkActionsUrl', url, {
    eventName: 'link-action-url-updated',
    userInteraction: 'unknown',
  })
}

export async function setMobileIdForNotebookHighlightActionsSheet(
  id: string | null,
): Promise<void> {
  await updatePropertyInState('mobileIdForNotebookHighlightActionsSheet', id, {
    ...SILENT,
    eventName: 'mobile-id-for-notebook-highlight-actions-sheet-updated',
  })
}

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

export async function toggleIsPdfSnapToolEnabled(options: CallerOptions): Promise<void> {
  await toggle('isPdfSnapToolEnabled', {
    ...options,
    eventName: 'is-pdf-snap-tool-toggled',
    isUndoable: false,
  })
}

export async function setGPTPromptLoadingStatus(isLoading: boolean): Promise<void> {
  await updatePropertyInState('gptPromptLoading', isLoading, {
    ...SILENT,
    eventName: 'set-gpt-loading-state',
  })
}

export async function setMobileActiveTab(tab: string): Promise<void> {
  await updatePropertyInState('mobileActiveTab', tab, {
    ...SILENT,
    eventName: 'set-mobile-active-tab',
  })
}

export async function updateMobileLoggedInRootContainerNavBarHeight(height: number): Promise<void> {
  await updateState(
    ({ client }) => {
      if (client.mobileHomeNavBarHeight === height) {
        throw new CancelStateUpdate()
      }
      client.mobileHomeNavBarHeight = height
    },
    { ...SILENT, eventName: 'mobile-nav-bar-height-updated' },
  )
}

export async function setSendToKindleDocId(id: string | null): Promise<void> {
  await updateState(
    (state) => {
      state.sendToKindleDocId = id
    },
    { eventName: 'sendToKindle', isUndoable: false, userInteraction: 'unknown' },
  )
}

export async function toggleIsMobileCPUThrottled(): Promise<void> {
  await toggle('isMobileCPUThrottled', {
    eventName: 'toggle-mobile-cpu-throttle',
    isUndoable: false,
    userInteraction: 'tap',
  })
}

export async function toggleAppReviewDebugMode(): Promise<void> {
  await toggle('isMobileAppReviewDebugging', {
    eventName: 'toggle-mobile-app-review-debug-mode',
    isUndoable: false,
    userInteraction: 'tap',
  })
}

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

const MAX_ROUTE_STACK_LENGTH = 5

export async function addRouteToNavigationStack(route: string): Promise<void> {
  await updateState(
    (state) => {
      state.routeStack = [...state.routeStack, route].slice(-MAX_ROUTE_STACK_LENGTH)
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
  if (id === null && globalState.getState().highlightIdToOpenAt === null) {
    return
  }
  await updateState(
    (state) => {
      state.highlightIdToOpenAt = id
      if (options.shouldIncrementTriggerCount) {
        state.highlightIdToOpenAtTriggerCount = (state.highlightIdToOpenAtTriggerCount ?? 0) + 1
      } else {
        delete state.highlightIdToOpenAtTriggerCount
      }
    },
    { ...options, eventName: 'set-highlight-id-to-open-at', isUndoable: false },
  )
}

export async function toggleAppearancePanelOpen(options: CallerOptions): Promise<void> {
  isDropdownOpen = !globalState.getState().isAppearancePanelShown
  await toggle('isAppearancePanelShown', { ...options, eventName: 'appearance-panel-toggled' })
}

export async function setAppearancePanelOpen(
  isOpen: boolean,
  options: CallerOptions,
): Promise<void> {
  isDropdownOpen = isOpen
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
