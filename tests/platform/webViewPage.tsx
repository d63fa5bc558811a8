/*
 * Lets a test show a page in the `WebView` component, run code in it through the component's
 * handle, and read what its callbacks were told.
 */
import { createRef } from 'react'
import { AppRegistry } from 'react-native'
import { WebView } from '#/platform/webView'
import type { WebViewHandle, WebViewProps } from '#/platform/webView/types'

declare global {
  interface Window {
    heard: string[]
    webView: { show(source: WebViewProps['source']): void; inject(code: string): void }
  }
}

const handle = createRef<WebViewHandle>()

window.heard = []
window.webView = {
  inject: (code) => handle.current?.injectJavaScript(code),
  show(source) {
    // Makes a callback that records its kind and text: `hear('message')('early')` adds 'message
    // early', and `hear('load')()` adds just 'load'. The `false` it returns matters for
    // `shouldNavigate`, where it refuses the navigation.
    const hear = (kind: string) => (text?: string) => {
      window.heard.push([kind, text].filter(Boolean).join(' '))
      return false
    }
    AppRegistry.registerComponent('Page', () => () => (
      <WebView
        ref={handle}
        source={source}
        style={{ height: 400 }}
        onMessage={hear('message')}
        shouldNavigate={hear('navigate')}
        onLoad={hear('load')}
        onGone={hear('gone')}
      />
    ))
    AppRegistry.runApplication('Page', { rootTag: document.getElementById('root') })
  },
}
