/*
 * Settles what a person sees first: the stored start page is read once, and a tapped notification
 * or the document last being read may then open over it. Both wait for the state to load, since a
 * tap can come before or after that. They share one ref, which the tap sets and the reopening
 * checks just before it navigates, so the notification wins. The setting itself is written back to
 * the native settings for the next start.
 */
import { useNavigation } from '@react-navigation/native'
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react'
import { getDocument } from '#/documents/stateGetters'
import { useLiveValueRef } from '#/foundations/hooks'
import { DefaultPage } from '#/foundations/screenEnums'
import { getStartLink } from '#/platform/links'
import { onNotificationTap } from '#/platform/notifications'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import { useClearWay } from '#/reading/opening/useClearWay'
import { focusFormerList, getCurrentlyReadingListQuery } from '#/store/lists/focusedList'
import { userDefaults } from '#/store/settings/nativeSettings'
import { globalState } from '#/store/state/globalState'

/**
 * The page that the app starts with, and what takes its place when a notification or a link started it. `endStart` is
 * called as soon as somebody touches the app.
 */
export function useStartPlace(): { firstPage: string | null; endStart: () => void } {
  // Read once, in the initialiser, so that changing the setting while the app runs does not alter
  // the page it began with.
  const [firstPage] = useState(() => userDefaults.get('defaultPage'))
  const wasNotificationTapped = useDigestFromNotification()
  const endStart = useReopenedDocument(firstPage, wasNotificationTapped)
  useDefaultPageInNativeSettings()
  return { firstPage, endStart }
}

/** The next start needs it before the library has loaded. */
function useDefaultPageInNativeSettings(): void {
  // Null until the state has loaded, so that the fallback to Library cannot overwrite the stored
  // page in the meantime.
  const defaultPage = globalState(({ persistentStateLoaded, persistent }) =>
    persistentStateLoaded ? (persistent.settings.defaultPage ?? DefaultPage.Library) : null,
  )
  useEffect(() => {
    if (defaultPage) {
      userDefaults.set('defaultPage', defaultPage)
    }
  }, [defaultPage])
}

/** For those who want to start where they stopped reading. Once the start is over, nothing opens by itself. */
function useReopenedDocument(
  firstPage: string | null,
  wasNotificationTapped: RefObject<boolean>,
): () => void {
  const { navigateToDocById } = useDocumentNavigation()
  // A ref, not state: a touch can end the start without a new render, and the promise below still
  // sees the latest value.
  const isStarting = useRef(firstPage === DefaultPage.CurrentlyReading)
  const isLoaded = globalState((state) => state.clientStateLoaded && state.persistentStateLoaded)
  useEffect(() => {
    if (!isLoaded || !isStarting.current) {
      return
    }
    const { currentlyReadingId } = globalState.getState().persistent
    if (!currentlyReadingId) {
      isStarting.current = false
      return
    }
    void Promise.all([getStartLink(), getDocument(currentlyReadingId)]).then(([link, document]) => {
      // Read before the reset in the next step: true if somebody touched the app while the link
      // and the document were being fetched.
      const hasBegun = !isStarting.current
      isStarting.current = false
      // It may have been deleted since.
      if (!hasBegun && document && !link && !wasNotificationTapped.current) {
        void focusFormerList(getCurrentlyReadingListQuery())
        void navigateToDocById(currentlyReadingId)
      }
    })
  }, [isLoaded, navigateToDocById, wasNotificationTapped])
  return useCallback(() => {
    isStarting.current = false
  }, [])
}

function useDigestFromNotification(): RefObject<boolean> {
  const navigation = useNavigation()
  const clearWay = useLiveValueRef(useClearWay())
  const isLoaded = globalState((state) => state.persistentStateLoaded)
  // State, so that a tap before loading is kept and the effect below runs again once the library
  // is there.
  const [isPending, setIsPending] = useState(false)
  const wasTapped = useRef(false)
  useEffect(
    () =>
      onNotificationTap(({ title, body }) => {
        if (title !== null && body !== null) {
          // Set at once, even before loading, for the reopening that may already be waiting for
          // its document.
          wasTapped.current = true
          setIsPending(true)
        }
      }),
    [],
  )
  useEffect(() => {
    if (isPending && isLoaded) {
      setIsPending(false)
      clearWay.current()
      navigation.navigate('DailyDigest')
    }
  }, [isPending, isLoaded, navigation])
  return wasTapped
}
