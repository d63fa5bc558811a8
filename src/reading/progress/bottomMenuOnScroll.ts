import { TrackPlayerState } from '#/listening/trackPlayerState'

/** Pixels between two reports; a page turn moves far more than a finger. */
const HIDES_FROM = { pages: 200, oneScroll: 5 }
const SHOWS_FROM = -1

/** Whether scrolling opens the bottom menu (true), closes it, or leaves it alone. */
export function shouldBottomMenuOpen({
  scrollDepth,
  scrollDelta,
  playerState,
  isFollowingVideo,
  isPaginatedMode,
  isTapToShowMenusDisabled,
}: {
  scrollDepth: number
  scrollDelta: number
  playerState: TrackPlayerState
  isFollowingVideo: boolean
  isPaginatedMode: boolean
  isTapToShowMenusDisabled: boolean
}): boolean | undefined {
  if (isTapToShowMenusDisabled) {
    return undefined
  }
  if (scrollDepth === 1) {
    return true
  }
  // What is heard or seen takes the text along.
  if (playerState !== TrackPlayerState.Off || isFollowingVideo) {
    return undefined
  }
  if (scrollDelta < SHOWS_FROM && !isPaginatedMode) {
    return true
  }
  const hidesFrom = isPaginatedMode ? HIDES_FROM.pages : HIDES_FROM.oneScroll
  return scrollDelta > hidesFrom ? false : undefined
}
