/*
 * Shows the embedded player in an iframe, inside a small page that is written here and given to a
 * WebView. Texts for the player go in as injected script that posts them to the frame. Texts from
 * the player reach the page's own script, which hands them on to onMessage.
 */
import { applicationId } from 'expo-application'
import { escape as escapeHtml } from 'lodash-es'
import { useImperativeHandle, useRef, useState } from 'react'
import { View } from 'react-native'
import { WebView } from 'react-native-webview'
import { isTablet } from '#/platform/isTablet'
import { FRAME_PERMISSIONS, getEmbedAddress } from './embedding'
import type { VideoFrameComponent } from './types'

/** A tablet would get the player for the mouse. */
const PHONE_AGENT =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148'

/**
 * The address is escaped for two layers: the id and origin are encoded for the URL, then the whole
 * is escaped for the HTML attribute, where its "&" becomes "&amp;".
 */
function writePage(playerOrigin: string, videoId: string) {
  // The site wants to know who embeds it; a page of "https" could not hold a local player.
  const baseUrl = playerOrigin.startsWith('http:') ? playerOrigin : `https://${applicationId}`
  const html = `<!doctype html>
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1">
<body style="margin:0;background:#000">
<iframe src="${escapeHtml(getEmbedAddress(playerOrigin, videoId, baseUrl))}" allow="${FRAME_PERMISSIONS}"
  referrerpolicy="strict-origin-when-cross-origin" style="position:fixed;width:100%;height:100%;border:0"></iframe>
<script>
  addEventListener('message', ({ source, data }) => {
    if (source === frames[0] && typeof data === 'string') ReactNativeWebView.postMessage(data)
  })
</script>`
  // The page gets the same origin that the embed address names in its origin parameter.
  return { html, baseUrl }
}

export const VideoFrame: VideoFrameComponent = ({
  ref,
  playerOrigin,
  videoId,
  onMessage,
  onLink,
  style,
}) => {
  const page = useRef<WebView>(null)
  // Written once per mount, so each render hands the WebView the same object; later changes of the
  // origin or id have no effect.
  const [source] = useState(() => writePage(playerOrigin, videoId))
  // JSON.stringify makes the text a script literal, so a quote in it can't end the string. With no
  // WebView or frame yet, the text is dropped.
  useImperativeHandle(ref, () => ({
    post: (text) =>
      page.current?.injectJavaScript(`void frames[0]?.postMessage(${JSON.stringify(text)}, '*')`),
  }))
  // Links of other schemes, http included, are dropped silently.
  const follow = (url: string) => {
    if (url.startsWith('https://')) onLink(url)
  }
  return (
    <View style={style}>
      <WebView
        ref={page}
        testID="videoPlayer"
        accessibilityLabel="Video"
        source={source}
        style={{ backgroundColor: '#000' }}
        originWhitelist={['*']}
        onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
        // Android asks about the frame's own redirect too, without saying that it is a frame's.
        onShouldStartLoadWithRequest={({ url }) => /^https?:\/\/[^/]+\/embed\//.test(url)}
        onOpenWindow={({ nativeEvent }) => follow(nativeEvent.targetUrl)}
        userAgent={isTablet ? PHONE_AGENT : undefined}
        mediaPlaybackRequiresUserAction={false}
        allowsFullscreenVideo
        allowFileAccess={false}
        androidLayerType="hardware"
      />
    </View>
  )
}
