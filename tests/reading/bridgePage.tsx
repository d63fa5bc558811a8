import { createRef } from 'react'
import { AppRegistry } from 'react-native'
import { PortalGate } from '#/foundations/portalGate'
import { WebView } from '#/platform/webView'
import type { WebViewHandle } from '#/platform/webView/types'
import { readingPageMethods } from '#/syncing/foregroundMethods'
import { registerSyncing } from '#/syncing/register'

declare global {
  interface Window {
    showPage(html: string): void
    heard: string[]
  }
}

registerSyncing()

const page = createRef<WebViewHandle>()
const gate = new PortalGate({
  getGateName: () => 'Foreground',
  portalName: 'foreground-contentFrame',
  localMethods: readingPageMethods,
  sendMessage: async (message) => {
    page.current?.injectJavaScript(`receive(${JSON.stringify(message)})`)
  },
})

window.heard = []
gate.on('results', (results) => window.heard.push(results))

window.showPage = (html) => {
  AppRegistry.registerComponent('Page', () => () => (
    <WebView
      ref={page}
      source={{ html }}
      onMessage={(text) => void gate.handleIncomingMessage(JSON.parse(text))}
    />
  ))
  AppRegistry.runApplication('Page', { rootTag: document.getElementById('root') })
}
