/**
 * Runs in the page before anything else of it. The page stays what the app made it: links that the
 * page itself doesn't handle are told to the app instead of being followed, and so is Escape,
 * which a browser tells only the frame that has the focus.
 */
const BRIDGE_SCRIPT = `<script>(() => {
  const { port1, port2 } = new MessageChannel()
  const post = port1.postMessage.bind(port1)
  port1.onmessage = ({ data }) => {
    if (typeof data === 'string') globalThis.eval(data)
    else void window.portalGateToForeground.handleIncomingMessage(data)
  }
  Object.defineProperty(window, 'ReactNativeWebView', {
    value: Object.freeze({ postMessage: (text) => post(String(text)) }),
  })
  addEventListener('click', (event) => {
    const link = event.target.closest?.('a[href]')
    if (!link || event.defaultPrevented || link.getAttribute('href').startsWith('#')) return
    event.preventDefault()
    post({ navigateTo: link.href })
  })
  addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.isComposing && !event.defaultPrevented) post({ goBack: true })
  })
  let isTouch = false
  addEventListener('pointerdown', ({ pointerType }) => { isTouch = pointerType === 'touch' }, true)
  addEventListener('dragstart', (event) => {
    // Selected text that is held would be dragged, and meanwhile a browser passes no keys on.
    if (isTouch) event.preventDefault()
  })
  parent.postMessage('bridge', '*', [port2])
  document.currentScript.remove()
})()</script>`

export function addBridge(html: string): string {
  const head = /<head(\s[^>]*)?>/i.exec(html)
  const position = head ? head.index + head[0].length : 0
  return html.slice(0, position) + BRIDGE_SCRIPT + html.slice(position)
}
