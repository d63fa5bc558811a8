/*
 * Draws one of two bars from the global state: one that fills while the first documents are
 * written to the database, and otherwise a loading bar that runs until the library is there and
 * whenever later work is going on. The filling one follows an animated value, which an effect
 * moves to each new progress.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { getDownloadProgress } from '#/app/downloadProgress'
import { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import { globalState } from '#/store/state/globalState'
import { useIsStaffProfile } from '#/store/state/updateState'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { LoadingBar } from '#/ui/progress/LoadingBar'
import { ProgressBar } from '#/ui/progress/ProgressBar'

/** The strip above the tabs: the first download, and whatever goes on later. */
export function LoadingProgressBar() {
  const isLoaded = globalState((state) => state.persistentStateLoaded)
  const isWriting = globalState(
    (state) =>
      state.persistentStateLoadingState === PersistentStateLoadingState.AddingDocumentsToDatabase,
  )
  const progress = globalState((state) =>
    getDownloadProgress(
      state.persistentStateTotalDocumentsToAddCount,
      state.persistentStateNumberOfDocumentsAdded,
    ),
  )
  const isStaff = useIsStaffProfile()
  // Updates being applied count as busy for staff only; for others they alone leave the bar at
  // rest.
  const isBusy = globalState(
    (state) =>
      state.areViewsDocumentCountsIndexing ||
      state.areFeedsDocumentCountsIndexing ||
      state.areServerUpdatesBeingFetchedByUser ||
      (isStaff && state.areServerUpdatesBeingAppliedToForeground),
  )

  // Kept in state so that one value lasts through all renders; a new one each time would start
  // from 0 again.
  const [depth] = useState(() => new Animated.Value(0))
  useEffect(() => {
    // Without a progress the value stays where it was.
    if (progress !== null) {
      qvAnimatedTiming(depth, {
        toValue: progress,
        duration: 100,
        easing: Easing.ease,
        useNativeDriver: false,
      }).start()
    }
  }, [progress, depth])

  if (!isLoaded && isWriting && progress !== null) {
    return <ProgressBar readingDepthValue={depth} thin={false} />
  }
  return <LoadingBar loading={!isLoaded || isBusy} />
}
