import { useImperativeHandle, useRef } from 'react'
import { WebView as NativeWebView } from 'react-native-webview'
import type {
  WebViewErrorEvent,
  WebViewNavigationEvent,
} from 'react-native-webview/lib/WebViewTypes'
import { forOwnPage, getDeliveryScript } from './deliveryScript'
import type { WebViewComponent } from './types'

/** What stands for the address of the app's own HTML. */
const WITHOUT_ADDRESS = /^(about|data):/

export const WebView: WebViewComponent = ({
  ref,
  source,
  onMessage,
  shouldNavigate,
  onLoad,
  onGone,
  userAgentSuffix,
  keepsTextSize = false,
  isDebuggable = false,
  textSelectionMenuItems,
  ...sharedProps
}) => {
  const page = useRef<NativeWebView>(null)
  const isOwnHtml = 'html' in source
  const injectJavaScript = (code: string) =>
    page.current?.injectJavaScript(isOwnHtml ? forOwnPage(code) : code)
  const sendToGate = (message: object) => injectJavaScript(getDeliveryScript(message))
  useImperativeHandle(ref, () => ({ injectJavaScript, sendToGate }))

  // A frame inside the page may lead the whole of it elsewhere. `shouldNavigate` can't tell that from
  // what happens within the frame.
  const noticeOtherPage = ({ nativeEvent }: WebViewNavigationEvent | WebViewErrorEvent) => {
    if (!WITHOUT_ADDRESS.test(nativeEvent.url)) onGone?.()
  }
  return (
    <NativeWebView
      {...sharedProps}
      ref={page}
      source={isOwnHtml ? { html: source.html, baseUrl: '' } : source}
      // Every address reaches `shouldNavigate`, none is handed to the system behind its back.
      originWhitelist={['*']}
      onMessage={onMessage && (({ nativeEvent }) => onMessage(nativeEvent.data))}
      onShouldStartLoadWithRequest={shouldNavigate && (({ url }) => shouldNavigate(url))}
      onLoadStart={isOwnHtml ? noticeOtherPage : undefined}
      onError={isOwnHtml ? noticeOtherPage : onGone}
      onLoadEnd={onLoad}
      onRenderProcessGone={onGone}
      applicationNameForUserAgent={userAgentSuffix}
      webviewDebuggingEnabled={isDebuggable}
      menuItems={textSelectionMenuItems}
      textZoom={keepsTextSize ? 100 : undefined}
      androidLayerType="hardware"
      // The app's own pages load their fonts from the app's package.
      allowFileAccess={isOwnHtml}
      allowFileAccessFromFileURLs={isOwnHtml}
      allowUniversalAccessFromFileURLs={isOwnHtml}
    />
  )
}
