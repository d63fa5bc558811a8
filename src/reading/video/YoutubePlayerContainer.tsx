import { clamp } from 'lodash-es'
import { memo, useEffect, useMemo, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import { buildSettings } from '#/foundations/build/buildSettings'
import type { Document } from '#/foundations/documents/documentTypes'
import { useLiveValueRef } from '#/foundations/hooks'
import { isTablet } from '#/platform/isTablet'
import { VideoFrame } from '#/platform/videoPlayer'
import { useIsOnline } from '#/reading/video/useIsOnline'
import { useYoutubePlayer } from '#/reading/video/useYoutubePlayer'
import {
  YoutubePlayerErrorView,
  YoutubePlayerOfflineView,
} from '#/reading/video/YoutubePlayerNotices'
import { setSeekYtPlayerTo } from '#/reading/video/youtubeState'
import { getYoutubeIdFromUrl } from '#/reading/video/youtubeUrl'
import { globalState } from '#/store/state/globalState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { openUrl } from '#/ui/openUrl'
import { useTheme } from '#/ui/theming'

/** For the status bar and the buttons of the reading screen. */
const SPACE_ABOVE = 110
/** The handle reaches this far below the height. */
const SPACE_BELOW = 15
/** A player without a connection never says anything. One of this machine answers all the same. */
const PATIENCE_MS = { online: 10_000, offline: 2000 }

/** The video of the open document, above its transcript. Its height lasts from one video to the next. */
export const YoutubePlayerContainer = memo(function YoutubePlayerContainer({
  doc,
}: {
  doc: Document | null
}) {
  const theme = useTheme()
  const { width, height: windowHeight } = useWindowDimensions()
  const topInset = useSafeAreaInsets().top
  // Who turns a phone wants to see more: there the video is as high as may be, and the buttons lie over its corners.
  const isTurned = !isTablet && width > windowHeight
  const usualHeight = isTurned ? windowHeight : Math.min(windowHeight / 2, 500)
  const [wantedHeight, setWantedHeight] = useState<number>()
  const height = clamp(wantedHeight ?? usualHeight, windowHeight * 0.3, windowHeight * 0.7)
  const videoId = getYoutubeIdFromUrl(doc?.url ?? '')
  if (!doc || !videoId) {
    return null
  }
  return (
    <View
      style={{ height: height + SPACE_BELOW, zIndex: 1, backgroundColor: theme.ombrelBackground }}
    >
      <Player
        key={`${doc.id}-${videoId}`}
        doc={doc}
        videoId={videoId}
        height={height}
        spaceAbove={isTurned ? topInset : SPACE_ABOVE}
        setHeight={setWantedHeight}
      />
    </View>
  )
})

interface Height {
  height: number
  setHeight: (height: number) => void
}

interface PlayerProps extends Height {
  doc: Document
  videoId: string
  spaceAbove: number
}

function Player({ doc, videoId, height, spaceAbove, setHeight }: PlayerProps) {
  const { frameProps, tries, isReady, errorReason } = useYoutubePlayer(doc)
  const isOffline = useHasWaitedInVain(isReady)
  const isAskedToSeek = globalState(({ youtube }) => youtube.seekTo !== null)
  useEffect(() => {
    // Else the video would begin to sound by itself once the connection is back.
    if (isOffline && isAskedToSeek) {
      void setSeekYtPlayerTo(null)
    }
  }, [isOffline, isAskedToSeek])
  if (errorReason) {
    return <YoutubePlayerErrorView height={height} reason={errorReason} ytVideoId={videoId} />
  }
  const frameHeight = height - spaceAbove - 2
  return (
    <>
      <View style={[styles.box, { height: height - SPACE_BELOW, paddingTop: spaceAbove }]}>
        <VideoFrame
          {...frameProps}
          key={tries}
          playerOrigin={buildSettings.videoPlayerOrigin}
          videoId={videoId}
          onLink={(url) => void openUrl(url)}
          style={{ height: frameHeight }}
        />
        {isReady ? null : <View style={[styles.cover, { top: spaceAbove, height: frameHeight }]} />}
      </View>
      {/* Over the player, which may only be slow. */}
      {isOffline ? (
        <YoutubePlayerOfflineView height={height} />
      ) : (
        <ResizeHandle height={height} setHeight={setHeight} />
      )}
    </>
  )
}

function useHasWaitedInVain(isReady: boolean): boolean {
  const isOnline = useIsOnline()
  const [hasWaited, setHasWaited] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setHasWaited(true), PATIENCE_MS[isOnline ? 'online' : 'offline'])
    return () => clearTimeout(timer)
  }, [isOnline])
  return hasWaited && !isReady
}

function ResizeHandle({ height, setHeight }: Height) {
  const theme = useTheme()
  const latestHeight = useLiveValueRef(height)
  const drag = useMemo(() => {
    // The handle moves with the finger, so only places in the window tell how far that has gone.
    const start = { height: 0, y: 0 }
    return Gesture.Pan()
      .runOnJS(true)
      .activeOffsetY([-4, 4])
      .onBegin(({ absoluteY }) => {
        Object.assign(start, { height: latestHeight.current, y: absoluteY })
      })
      .onUpdate(({ absoluteY }) => setHeight(start.height + absoluteY - start.y))
  }, [setHeight])
  return (
    <GestureDetector gesture={drag}>
      <View aria-label="Resize the video" style={styles.handle}>
        <View style={[styles.bar, { backgroundColor: theme.borderSecondary }]} />
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  box: { backgroundColor: 'black' },
  cover: { position: 'absolute', left: 0, right: 0, backgroundColor: 'black' },
  handle: { alignItems: 'center', paddingTop: 16, paddingBottom: 12 },
  bar: { width: 40, height: 4, borderRadius: 2 },
})
