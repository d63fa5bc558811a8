import { useNavigation } from '@react-navigation/native'
import { useCallback, useMemo } from 'react'
import { Dimensions } from 'react-native'
import { scheduleOnUI } from 'react-native-worklets'
import type { Document } from '#/foundations/documents/documentTypes'
import { beginInteraction } from '#/foundations/interactions'
import { showAlert } from '#/platform/alerts'
import { noteFollowers } from '#/reading/opening/nextDocument'
import {
  documentOmbrelNavigationState,
  setCurrentlyReadingDocumentAndId,
} from '#/reading/opening/openDocumentState'
import {
  stackCardSlideAnimation,
  useDocumentOmbrelAnimatedValueContext,
  useDocumentOmbrelAnimationStyleContext,
  useDocumentOmbrelCurrentActiveRouteContext,
  useDocumentOmbrelCurrentlyAnimatingStatusContext,
  useDocumentOmbrelGestureInteractionHandleContext,
} from '#/reading/opening/overlay'
import { useMaybePromptReview } from '#/reading/opening/reviewPrompt'
import { useIsMobileAppReviewDebugging } from '#/store/settings/developerSettings'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { closeAllMobileSubmenus } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'
import { passOverTouches } from '#/ui/window/TouchGuard'

const READING_TIME_BEFORE_REVIEW_MS = 30_000
const READING_TIME_IN_DEBUGGING_MS = 1000

/** The routes of the logged-in stack that a document can lie over. */
export const allowedParentRouteNamesOfDocumentOmbrel = [
  'LoggedInRootContainerTabs',
  'DailyDigest',
  'FeedDigest',
]

/** The first document slides in once the reading screen can show it. */
let isContainerMounted = false
let waitingSlides: (() => void)[] = []

/** What the person asked for last. No slide begins while another runs, so each looks here at its end. */
let isToBeClosed = false

/** Also while it still slides out, and the list beneath can be touched already. */
export const isDocumentLeft = (): boolean => isToBeClosed

export function setOmbrelContainerMounted(): void {
  if (isContainerMounted) {
    return
  }
  isContainerMounted = true
  const slides = waitingSlides
  waitingSlides = []
  for (const slide of slides) {
    slide()
  }
}

export function resetOmbrelContainerMounted(): void {
  isContainerMounted = false
  waitingSlides = []
  isToBeClosed = false
}

interface NavigationHooks {
  onNavigateToDoc?: () => void
  onNavigateAwayFromDoc?: () => void
}

interface Navigator {
  canGoBack(): boolean
  goBack(): void
}

export interface DocumentNavigation {
  /** Shows the record at once. Resolves before the slide has ended. */
  navigateToDoc(document: Partial<Document> & { id: string }, isDigest?: boolean): Promise<void>
  navigateToDocById(id: string, isDigest?: boolean): Promise<void>
  navigateAwayFromDoc(): void
  /** For a slide that a finger began: what was asked for meanwhile follows it. */
  onSlideEnd(closing: boolean): void
}

function useNavigateToDocument(
  navigation: Navigator | null,
  allowedParentRouteNames: string[],
  hooks?: NavigationHooks,
): DocumentNavigation {
  const offset = useDocumentOmbrelAnimatedValueContext()
  const animationStyle = useDocumentOmbrelAnimationStyleContext()
  const isSliding = useDocumentOmbrelCurrentlyAnimatingStatusContext()
  const activeRoute = useDocumentOmbrelCurrentActiveRouteContext()
  const endInteraction = useDocumentOmbrelGestureInteractionHandleContext()
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()

  return useMemo(() => {
    const getOffset = (closing: boolean) => (closing ? Dimensions.get('window').width : 0)

    const onSlideEnd = (closing: boolean) => {
      offset.value = getOffset(closing)
      endInteraction.current?.()
      endInteraction.current = null
      if (closing !== isToBeClosed) {
        slide()
      } else if (closing) {
        const { focusedDocumentId, cmdPalette } = globalState.getState()
        const { currentlyReadingId } = documentOmbrelNavigationState.getState()
        // The menu of a row that was held meanwhile acts on that row.
        if (!cmdPalette.isOpen || focusedDocumentId === currentlyReadingId) {
          void setFocusedDocumentId(null, { userInteraction: 'unknown' })
        }
        void setCurrentlyReadingDocumentAndId(null, null)
      }
    }

    const slide = () => {
      const closing = isToBeClosed
      endInteraction.current ??= beginInteraction()
      // Before the reading screen is there, nobody sees it move.
      if (areAnimationsDisabled || !isContainerMounted) {
        onSlideEnd(closing)
      } else {
        const target = getOffset(closing)
        scheduleOnUI(stackCardSlideAnimation, closing, target, offset, isSliding, onSlideEnd)
      }
    }

    const open = async (
      document: (Partial<Document> & { id: string }) | null,
      id: string,
      isDigest: boolean,
    ) => {
      if (!allowedParentRouteNames.includes(activeRoute.value) && navigation?.canGoBack()) {
        navigation.goBack()
      }
      isToBeClosed = false
      if (documentOmbrelNavigationState.getState().currentlyReadingId === id) {
        // It was sliding out, and the focus may have left it.
        void setFocusedDocumentId(id, { userInteraction: null })
      } else {
        void noteFollowers(id)
      }
      passOverTouches()
      animationStyle.value = isDigest ? 'digest' : 'normal'
      // Loading overlaps the slide.
      await setCurrentlyReadingDocumentAndId(document, id)
      const slideIn = () => {
        hooks?.onNavigateToDoc?.()
        slide()
      }
      if (isContainerMounted) {
        slideIn()
      } else {
        waitingSlides.push(slideIn)
      }
    }

    const close = () => {
      void closeAllMobileSubmenus()
      hooks?.onNavigateAwayFromDoc?.()
      isToBeClosed = true
      waitingSlides = []
      slide()
    }

    return {
      navigateToDoc: (document, isDigest = false) => open(document, document.id, isDigest),
      // The reading screen finds the record itself, also one that is still on its way.
      navigateToDocById: (id, isDigest = false) => open(null, id, isDigest),
      navigateAwayFromDoc: close,
      onSlideEnd,
    }
  }, [navigation, allowedParentRouteNames, hooks, areAnimationsDisabled])
}

/** Opens and closes documents, from any screen. */
export function useDocumentNavigation(): DocumentNavigation {
  return useNavigateToDocument(
    useNavigation(),
    allowedParentRouteNamesOfDocumentOmbrel,
    useReviewAfterReading(),
  )
}

/** For what stands outside every screen; `navigation` leaves those that no document can lie over. */
export function useDocumentNavigationWithoutNavigator(
  navigation: Navigator | null = null,
): DocumentNavigation {
  return useNavigateToDocument(navigation, allowedParentRouteNamesOfDocumentOmbrel)
}

/** Shared by all screens: one opens the document, another closes it. */
let reviewTimer: ReturnType<typeof setTimeout> | undefined
let isReadyForReview = false

/** Whoever leaves a document after reading for a while may be asked for a review. */
function useReviewAfterReading(): NavigationHooks {
  const maybePromptReview = useMaybePromptReview()
  const isDebugging = useIsMobileAppReviewDebugging()
  const onNavigateToDoc = useCallback(() => {
    const readingTime = isDebugging ? READING_TIME_IN_DEBUGGING_MS : READING_TIME_BEFORE_REVIEW_MS
    reviewTimer = setTimeout(() => {
      isReadyForReview = true
      if (isDebugging) {
        showAlert('Ready to show Review Prompt, leave the document to try.')
      }
    }, readingTime)
  }, [isDebugging])
  const onNavigateAwayFromDoc = useCallback(() => {
    clearTimeout(reviewTimer)
    if (isReadyForReview) {
      isReadyForReview = false
      void maybePromptReview()
    }
  }, [maybePromptReview])
  return useMemo(
    () => ({ onNavigateToDoc, onNavigateAwayFromDoc }),
    [onNavigateToDoc, onNavigateAwayFromDoc],
  )
}
