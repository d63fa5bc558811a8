import { useCallback, useEffect, useRef, useState } from 'react'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { focusedHighlightIdState } from '#/store/state/globalState'

/** A second tap within this time is the end of a double tap. */
const DOUBLE_TAP_MS = 330
const NO_TAP = Number.NEGATIVE_INFINITY

/** Whether the menu below the text is open, and the taps on the text that didn't open it. */
export function useReadingViewMenuOpen(docId: string | undefined) {
  const [bottomMenuOpen, setBottomMenuOpen] = useState(false)
  const [isMenuManuallyShown, setIsMenuManuallyShown] = useState(false)
  const [tapId, setTapId] = useState(0)
  const lastTap = useRef(NO_TAP)
  const focusedHighlightId = focusedHighlightIdState((state) => state.focusedHighlightId)
  const playerState = useTrackPlayerState()

  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): each document begins without the menu
  useEffect(() => {
    setIsMenuManuallyShown(false)
    setBottomMenuOpen(false)
    lastTap.current = NO_TAP
  }, [docId])
  // biome-ignore lint/correctness/useExhaustiveDependencies: taps count from the last of these changes
  useEffect(() => setTapId(0), [docId, bottomMenuOpen, focusedHighlightId])

  const previousPlayerState = useRef(playerState)
  useEffect(() => {
    const hasStarted =
      playerState === TrackPlayerState.Playing && previousPlayerState.current !== playerState
    previousPlayerState.current = playerState
    if (hasStarted) {
      setBottomMenuOpen(false)
    }
  }, [playerState])

  const toggleBottomMenu = useCallback(
    (isOpen?: boolean) => setBottomMenuOpen((wasOpen) => isOpen ?? !wasOpen),
    [],
  )
  const incrementTapId = useCallback(() => {
    const now = performance.now()
    if (now - lastTap.current < DOUBLE_TAP_MS) {
      setTapId(0)
    } else {
      lastTap.current = now
      setTapId((count) => count + 1)
    }
  }, [])

  return {
    bottomMenuOpen,
    setBottomMenuOpen,
    toggleBottomMenu,
    isMenuManuallyShown,
    setIsMenuManuallyShown,
    tapId,
    incrementTapId,
  }
}
