/*
 * Writes view state into the global stores: focus, highlight resizing, image and link sheets, the
 * mobile tab and some debug switches. A setter hands its value to `updatePropertyInState`, or an
 * updater function to `updateState`, with an event name and flags that say how the write is
 * treated. The highlight focus goes through its own updater instead, synchronously. Document and
 * highlight focus are guarded by other parts of the state, so the order of calls matters there.
 */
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
export const SILENT = {
  isUndoable: false,
  shouldCreateUserEvent: false,
  userInteraction: 'unknown',
} satisfies Partial<StateUpdateOptions>

/**
 * Maps each key to itself where its value is a boolean and to `never` elsewhere; indexing the
 * result with all keys drops the `never`s, so `toggle` accepts nothing but boolean properties.
 */
type BooleanKey = {
  [Key in keyof GlobalState]-?: GlobalState[Key] extends boolean ? Key : never
}[keyof GlobalState]

/**
 * The old value is read inside the updater, so the flip works on the state being written and not
 * on an earlier reading.
 */
export async function toggle(key: BooleanKey, options: StateUpdateOptions): Promise<void> {
  await updateState((state) => {
    state[key] = !state[key]
  }, options)
}

/**
 * Sheets act on the focused document. What moves the focus by itself, not by a touch, must first ask whether
 * one is open (`cmdPalette.isOpen`).
 */
export async function setFocusedDocumentId(
  id: string | null,
  options: CallerOptions,
): Promise<void> {
  // Behind an open dropdown the list keeps its focus.
  if (globalState.getState().isAppearancePanelShown && !options.forceIfDropdownOpen) {
    // Resolves without a write or an error, so a caller that must know whether the focus moved has
    // to read the state afterwards.
    return
  }
  // The fixed fields come after the spread, so a caller can't rename the event or make a focus
  // change undoable or recorded. Its `userInteraction` passes through.
  await updatePropertyInState('focusedDocumentId', id, {
    ...options,
    eventName: 'focused-document-id-updated',
    isUndoable: false,
    shouldCreateUserEvent: false,
  })
}

/**
 * Returns once the updater has been called, with nothing to await, unlike `setFocusedDocumentId`.
 * It doesn't look at the resize state; callers that must respect a drag use
 * `unsetFocusedHighlightIdIfSafe`.
 */
export function setFocusedHighlightId(id: string | null): void {
  updateFocusedHighlightIdState((state) => {
    state.focusedHighlightId = id
  })
}

/** A highlight whose edge is being dragged keeps the focus. */
export function unsetFocusedHighlightIdIfSafe(): void {
  // Any status other than 'inactive' keeps the focus. To let go after a drag, reset the resize
  // state first and unset the focus afterwards; the other way round the focus stays.
  if (globalState.getState().highlightResizeState.status === 'inactive') {
    setFocusedHighlightId(null)
  }
}

/**
 * Replaces the whole object, so a caller that changes only the status has to spread the current
 * state into the new one.
 */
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
  // Shares its event name with `setMobileDocumentImageModalData`, so the name alone doesn't tell
  // which of the two properties was written.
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
      // Setting 80 over 80 throws before the assignment, so an unchanged height leaves the updater
      // without a write.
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

/**
 * The interaction is fixed as a tap, so this suits only callers that answer one.
 */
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
