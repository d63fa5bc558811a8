/*
 * Covers the reading page with the book's cover and a progress bar until the document has loaded,
 * then fades and grows away and renders nothing more. One animated value drives both the fade and
 * the growth, and its end sets the state that removes the view. The bar below the cover gets its
 * progress separately, from events that tell how many chunks of a book are loaded.
 */
import { memo, useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, useWindowDimensions, View } from 'react-native'
import Reanimated, {
  Easing as UiEasing,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'
import { foregroundGate } from '#/foundations/portalGate'
import { COVER_MARGIN, getCoverBox } from '#/reading/cover/coverSizes'
import { DocumentCover } from '#/reading/cover/DocumentCover'
import { qvAnimatedTiming, withQVTiming } from '#/store/window/animationTiming'
import {
  BackgroundPortalEvent,
  type ChunkLoadingProgress,
} from '#/syncing/gates/backgroundPortalEvents'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { useTheme } from '#/ui/theming'

const EXIT_MS = 250
/**
 * Shared by the track and its filling; the width is also what a fully loaded book amounts to.
 */
const BAR = { width: 150, height: 3, borderRadius: 1.5 }

/** Stands over the page while a book opens. It shows once: each book needs one of its own. */
export const DocumentCoverLoader = memo(
  function DocumentCoverLoader({ doc, hasDocLoaded }: { doc: Document; hasDocLoaded: boolean }) {
    const theme = useTheme()
    // A window of 390 by 844 leaves 342 by 644 within the margins, and the largest 2:3 box in that
    // is 342 by 513.
    const box = getCoverBox(useWindowDimensions())
    const [exit] = useState(() => new Animated.Value(0))
    const [isGone, setIsGone] = useState(false)
    useEffect(() => {
      // On mounting with an unloaded book this runs from 0 to 0 and changes nothing to see. An
      // interrupted run reports finished as false and leaves the loader mounted.
      qvAnimatedTiming(exit, {
        toValue: hasDocLoaded ? 1 : 0,
        duration: EXIT_MS,
        easing: Easing.linear,
        useNativeDriver,
      }).start(({ finished }) => finished && hasDocLoaded && setIsGone(true))
    }, [hasDocLoaded, exit])

    // Has to stay below the hooks, which must run in the same order on every render.
    if (isGone) {
      return null
    }
    // Fully transparent at 0.7, which is 175 of the 250 ms, while the cover is still growing.
    // Halfway there, at 0.35, the opacity is 0.5 and the scale 1.35.
    const opacity = exit.interpolate({ inputRange: [0, 0.7, 1], outputRange: [1, 0, 0] })
    const scale = exit.interpolate({ inputRange: [0, 1], outputRange: [1, 2] })
    // While it leaves, the loader lets touches through to the page below.
    return (
      <Animated.View
        style={[
          styles.loader,
          { opacity, backgroundColor: theme.ombrelBackground },
          hasDocLoaded && styles.leaving,
        ]}
        testID="bookCover"
      >
        <Animated.View style={[styles.content, { transform: [{ scale }] }]}>
          <DocumentCover
            id={doc.id}
            imageUrl={getDocumentOverrideOrReal(doc, 'image_url') || ''}
            title={getDocumentOverrideOrReal(doc, 'title') || ''}
            author={getDocumentOverrideOrReal(doc, 'author') || ''}
            fontScale={1}
            itemCoverMaxWidth={box.width}
            itemCoverMaxHeight={box.height}
          />
          <ChunkProgressBar docId={doc.id} />
        </Animated.View>
      </Animated.View>
    )
  },
  (before, after) => before.hasDocLoaded === after.hasDocLoaded,
)

function ChunkProgressBar({ docId }: { docId: string }) {
  const theme = useTheme()
  const width = useSharedValue(0)
  useEffect(() => {
    const onProgress = ({ loadedChunkCount, totalChunkCount, ...book }: ChunkLoadingProgress) => {
      // Events of other books come in here too. A total of 0 would divide by zero.
      if (book.docId === docId && totalChunkCount > 0) {
        // With 3 of 12 chunks loaded the filling becomes 150 * 3 / 12 = 37.5 wide.
        width.value = withQVTiming(false, (BAR.width * loadedChunkCount) / totalChunkCount, {
          duration: 30,
          easing: UiEasing.ease,
        })
      }
    }
    foregroundGate.on(BackgroundPortalEvent.ChunksLoaded, onProgress)
    // Takes the same function object that was registered, so that this listener is the one
    // removed.
    return () => foregroundGate.off(BackgroundPortalEvent.ChunksLoaded, onProgress)
  }, [docId])
  // Comes last in the filling's style list, so it overrides the full width from BAR.
  const filled = useAnimatedStyle(() => ({ width: width.value }))
  return (
    <View
      role="progressbar"
      aria-label="Loading the book"
      style={[BAR, styles.track, { backgroundColor: theme.progressBarScrollBackground }]}
    >
      <Reanimated.View style={[BAR, { backgroundColor: theme.progressBarBackground }, filled]} />
    </View>
  )
}

/**
 * The vertical padding equals the margin that getCoverBox takes off the window's height. Clipping
 * keeps the cover inside the loader while it doubles in size.
 */
const styles = StyleSheet.create({
  loader: {
    ...StyleSheet.absoluteFill,
    zIndex: 2,
    alignItems: 'center',
    justifyContent: 'center',
    paddingVertical: COVER_MARGIN,
    overflow: 'hidden',
  },
  leaving: { pointerEvents: 'none' },
  content: { alignItems: 'center' },
  track: { marginTop: 20 },
})
