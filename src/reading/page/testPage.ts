import {
  CONTENT_FRAME_PORTAL,
  PAGE_GATE_NAME,
  type PageEvents,
  type PageMethods,
  type Served,
} from '#/content-frame/messages'
import { PortalGate, type PortalMethods } from '#/foundations/portalGate'
import { receivePageMessage, setWebView } from '#/page-channel/contentFrameChannel'

const TOKEN = 'test'

/** For tests: stands in for the reading page, at the other end of the real channel. */
export function startTestPage(methods: Partial<Served<PageMethods>>): {
  tell<Name extends keyof PageEvents & string>(
    eventName: Name,
    payload: PageEvents[Name],
  ): Promise<void>
} {
  const gate = new PortalGate({
    getGateName: () => PAGE_GATE_NAME,
    portalName: CONTENT_FRAME_PORTAL,
    localMethods: methods as PortalMethods,
    sendMessage: (message) =>
      receivePageMessage(JSON.stringify({ ...message, instanceToken: TOKEN }), TOKEN),
  })
  Object.assign(window, { portalGateToForeground: gate })
  // biome-ignore lint/security/noGlobalEval: what a web view does with the scripts that it is given
  setWebView({ injectJavaScript: (code) => globalThis.eval(code) })
  return { tell: (eventName, payload) => gate.emit(eventName, payload) }
}
