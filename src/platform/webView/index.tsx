import { useImperativeHandle, useRef } from 'react'
import { WebView as NativeWebView } from 'react-native-webview'
import { getDeliveryScript } from './deliveryScript'
import type { WebViewComponent } from './types'

export const WebView: WebViewComponent = ({
  ref,
  source,
  onMessage,
  shouldNavigate,
  onLoad,
  onGone,
  userAgentSuffix,
  isDebuggable = false,
  textSelectionMenuItems,
  ...sharedProps
}) => {
  const page = useRef<NativeWebView>(null)
  useImperativeHandle(ref, () => ({
    injectJavaScript: (code) => page.current?.injectJavaScript(code),
    sendToGate: (message) => page.current?.injectJavaScript(getDeliveryScript(message)),
  }))

  const isOwnHtml = 'html' in source
  return (
    <NativeWebView
      {...sharedProps}
      ref={page}
      source={isOwnHtml ? { html: source.html, baseUrl: '' } : source}
      // Every address reaches `shouldNavigate`, none is handed to the system behind its back.
      originWhitelist={['*']}
      onMessage={onMessage && (({ nativeEvent }) => onMessage(nativeEvent.data))}
      onShouldStartLoadWithRequest={shouldNavigate && (({ url }) => shouldNavigate(url))}
      onLoadEnd={onLoad}
      onRenderProcessGone={onGone}
      applicationNameForUserAgent={userAgentSuffix}
      webviewDebuggingEnabled={isDebuggable}
      menuItems={textSelectionMenuItems}
      androidLayerType="hardware"
      // The app's own pages load their fonts from the app's package.
      allowFileAccess={isOwnHtml}
      allowFileAccessFromFileURLs={isOwnHtml}
      allowUniversalAccessFromFileURLs={isOwnHtml}
    />
  )
}
