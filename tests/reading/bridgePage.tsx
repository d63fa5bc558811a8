/*
 * Sets up a page on which a test can show HTML of its own in the app's WebView. What that HTML
 * posts goes to receivePageMessage with the token "known", and the arguments of "results" events
 * gather in window.heard.
 */
import { AppRegistry } from 'react-native'
import type { PageEvents } from '#/content-frame/messages'
import { portalGate, receivePageMessage, setWebView } from '#/page-channel/contentFrameChannel'
import { WebView } from '#/platform/webView'
import { registerSyncing } from '#/syncing/register'

declare global {
  interface Window {
    /** Shows a page to which the app has given the token "known". */
    showPage(html: string): void
    heard: string[]
  }
}

registerSyncing()

// A list, so that a second report would show up too.
window.heard = []
portalGate.on('results' as keyof PageEvents, (results) => window.heard.push(results as string))

window.showPage = (html) => {
  AppRegistry.registerComponent('Page', () => () => (
    <WebView
      ref={setWebView}
      source={{ html }}
      onMessage={(text) => void receivePageMessage(text, 'known')}
    />
  ))
  AppRegistry.runApplication('Page', { rootTag: document.getElementById('root') })
}
