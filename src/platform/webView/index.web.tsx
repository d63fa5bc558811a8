import { useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react'
import { View } from 'react-native'
import { addBridge } from './bridgeScript'
import { getDeliveryScript } from './deliveryScript'
import type { WebViewComponent, WebViewProps } from './types'

const FRAME_STYLE = { border: 0, width: '100%', height: '100%', flex: 1 }

export const WebView: WebViewComponent = (props) =>
  'html' in props.source ? (
    <OwnPage {...props} html={props.source.html} />
  ) : (
    <ForeignPage {...props} uri={props.source.uri} />
  )

/**
 * HTML of the app's own making, which may hold anybody's text. Without `allow-same-origin` the
 * frame has no origin: no storage, no cookies, no way into this window. What it may say comes over
 * one port, and only the first document that the frame loads can hand that over.
 */
function OwnPage({ html, ...props }: WebViewProps & { html: string }) {
  const frame = useRef<HTMLIFrameElement>(null)
  const port = useRef<MessagePort>(null)
  const loads = useRef(0)
  const latest = useRef(props)
  latest.current = props
  const page = useMemo(() => addBridge(html), [html])

  const injectJavaScript = (code: string) => port.current?.postMessage(code)
  const sendToGate = (message: object) => port.current?.postMessage(message)
  useImperativeHandle(props.ref, () => ({ injectJavaScript, sendToGate }))

  useLayoutEffect(() => {
    const takePort = (event: MessageEvent) => {
      if (event.source !== frame.current?.contentWindow || !event.ports[0]) return
      window.removeEventListener('message', takePort)
      port.current = event.ports[0]
      port.current.onmessage = ({ data }) => {
        if (typeof data === 'string') latest.current.onMessage?.(data)
        else if (data?.goBack) passOnEscape(frame.current)
        else latest.current.shouldNavigate?.(String(data?.navigateTo))
      }
    }
    window.addEventListener('message', takePort)
    return () => {
      window.removeEventListener('message', takePort)
      port.current?.close()
    }
  }, [])

  const onLoad = () => {
    if (++loads.current > 1) {
      // Something made the frame leave our page all the same.
      port.current?.close()
      latest.current.onGone?.()
      return
    }
    if (props.injectedJavaScript) injectJavaScript(props.injectedJavaScript)
    props.onLoad?.()
  }

  return (
    <View style={props.style} testID={props.testID}>
      <iframe
        ref={frame}
        title={props.accessibilityLabel ?? 'Page'}
        srcDoc={page}
        sandbox="allow-scripts"
        style={FRAME_STYLE}
        onLoad={onLoad}
      />
    </View>
  )
}

/** The page can name no other key, and none at all while the keys go elsewhere. */
function passOnEscape(frame: HTMLIFrameElement | null): void {
  if (frame && frame === document.activeElement) {
    frame.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }))
  }
}

/**
 * A page from an address. A browser tells where such a page went only for pages of our own server;
 * these also post the links that are meant for the app, which are asked about like any address.
 */
function ForeignPage({ uri, ...props }: WebViewProps & { uri: string }) {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef(props)
  latest.current = props

  // Only a page of our own server lets itself be scripted; for others there is no such thing.
  const injectJavaScript = (code: string) => {
    const target = frame.current?.contentDocument
    if (!target) return
    const script = target.createElement('script')
    script.textContent = code
    target.documentElement.append(script)
    script.remove()
  }
  const sendToGate = (message: object) => injectJavaScript(getDeliveryScript(message))
  useImperativeHandle(props.ref, () => ({ injectJavaScript, sendToGate }))

  useLayoutEffect(() => {
    const takeAppLink = ({ source, origin, data }: MessageEvent) => {
      const isOurPage = source === frame.current?.contentWindow && origin === location.origin
      if (isOurPage && data?.type === 'app-link') latest.current.shouldNavigate?.(String(data.url))
    }
    window.addEventListener('message', takeAppLink)
    return () => window.removeEventListener('message', takeAppLink)
  }, [])

  const onLoad = () => {
    // The browser's own page for errors can't be looked into, nor can another site's.
    if (uri.startsWith(`${location.origin}/`) && !frame.current?.contentDocument) {
      props.onGone?.()
    }
    frame.current?.contentDocument?.addEventListener('keydown', ({ key }) => {
      if (key === 'Escape') passOnEscape(frame.current)
    })
    // Too late to keep the page from going there, but the app learns where it is.
    const address = frame.current?.contentDocument?.location.href
    if (address) props.shouldNavigate?.(address)
    if (props.injectedJavaScript) injectJavaScript(props.injectedJavaScript)
    props.onLoad?.()
  }

  return (
    <View style={props.style} testID={props.testID}>
      <iframe
        ref={frame}
        title={props.accessibilityLabel ?? 'Page'}
        src={uri}
        sandbox="allow-scripts allow-same-origin allow-forms allow-popups"
        style={FRAME_STYLE}
        onLoad={onLoad}
      />
    </View>
  )
}
