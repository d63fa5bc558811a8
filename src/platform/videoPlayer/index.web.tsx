/*
 * Puts the player's iframe straight into the app's own page, with no page in between. The handle
 * posts texts into the frame, and a listener on the window takes in what the frame posts back.
 */
import { useEffect, useImperativeHandle, useRef } from 'react'
import { View } from 'react-native'
import { FRAME_PERMISSIONS, getEmbedAddress } from './embedding'
import type { VideoFrameComponent } from './types'

const FRAME_STYLE = { border: 0, width: '100%', height: '100%' }

/** The player's links open in tabs of their own. */
export const VideoFrame: VideoFrameComponent = ({
  ref,
  playerOrigin,
  videoId,
  onMessage,
  style,
}) => {
  const frame = useRef<HTMLIFrameElement>(null)
  useImperativeHandle(ref, () => ({
    // To whichever origin the frame was redirected to; commands are no secret.
    post: (text) => frame.current?.contentWindow?.postMessage(text, '*'),
  }))
  // Messages from other frames and windows arrive at this window too, so the sender is compared
  // with the frame, and data that is not a string is left out. A new onMessage swaps the listener.
  useEffect(() => {
    const listener = ({ source, data }: MessageEvent) => {
      if (source === frame.current?.contentWindow && typeof data === 'string') onMessage(data)
    }
    window.addEventListener('message', listener)
    return () => window.removeEventListener('message', listener)
  }, [onMessage])

  return (
    <View style={style} testID="videoPlayer">
      <iframe
        ref={frame}
        title="Video"
        src={getEmbedAddress(playerOrigin, videoId, location.origin)}
        allow={FRAME_PERMISSIONS}
        referrerPolicy="strict-origin-when-cross-origin"
        sandbox="allow-scripts allow-same-origin allow-popups allow-popups-to-escape-sandbox allow-presentation"
        style={FRAME_STYLE}
      />
    </View>
  )
}
