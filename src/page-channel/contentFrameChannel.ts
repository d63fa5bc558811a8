import { useEffect } from 'react'
import {
  APP_GATE_NAME,
  type AppSideGate,
  CONTENT_FRAME_PORTAL,
  type PageEvents,
} from '#/content-frame/messages'
import { convertHtmlToText } from '#/documents/highlights/convertHtmlToText'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { PortalGate, type PortalMessage } from '#/foundations/portalGate'
import type { WebViewHandle } from '#/platform/webView/types'
import { globalState } from '#/store/state/globalState'
import { readingPageMethods } from '#/syncing/foreground/foregroundMethods'

const logger = makeLogger('contentFrameChannel')

/** The app's end of the channel to the reading page. There is one such page at a time. */

type ScriptedWebView = Pick<WebViewHandle, 'injectJavaScript'>

let readingWebView: ScriptedWebView | null = null

export function setWebView(webView: ScriptedWebView | null): void {
  readingWebView = webView
}

const gate = new PortalGate({
  getGateName: () => APP_GATE_NAME,
  portalName: CONTENT_FRAME_PORTAL,
  // The page shows anybody's HTML, so it is served these few and not what the background may call.
  localMethods: readingPageMethods,
  loggingColor: 'darkgreen',
  loggingPrefix: '🖼',
  // Without a page, events are lost and calls stay unanswered.
  sendMessage: async (message) => {
    if (readingWebView) {
      injectJavaScriptIntoWebView({
        code: getDeliveryScript(message),
        scriptName: 'handleIncomingMessage',
        webView: readingWebView,
      })
    }
  },
})

export const portalGate = gate as unknown as AppSideGate

export const contentFrame = portalGate.methods

const getDeliveryScript = (message: PortalMessage): string => `
  window.portalGateToForeground?.handleIncomingMessage(${JSON.stringify(message)})
    ?.catch((error) => { console.error(error); throw error })`

/** Hands in what a page posted; `instanceToken` is the one that the app wrote into that page. */
export async function receivePageMessage(text: string, instanceToken: string): Promise<void> {
  const message: Partial<PortalMessage> & { instanceToken?: unknown } = JSON.parse(text)
  if (message.instanceToken !== instanceToken) {
    // A foreign page inside the document, which can reach the same bridge.
    logger.warn('Dropped a message that the reading page did not send')
    return
  }
  await gate.handleIncomingMessage(message)
}

export function injectJavaScriptIntoWebView({
  code,
  scriptName = 'injectJS',
  webView,
}: {
  code: string
  scriptName?: string
  webView: ScriptedWebView
}): void {
  webView.injectJavaScript(prepareScript(code, scriptName, isDevOrTest))
}

export function prepareScript(code: string, scriptName: string, alertsErrors: boolean): string {
  const trimmed = code.trim()
  const statement = trimmed.endsWith(';') ? trimmed : `${trimmed};`
  const label = JSON.stringify(`[${scriptName}] `)
  const guarded = alertsErrors
    ? `try { ${statement} } catch (error) { alert(${label} + error.message) }`
    : statement
  // Some web views complain when a script has a value.
  return `${guarded}\nvoid (0);`
}

/**
 * Events that come while the app is in the background are lost, unless `evenWhenInactive` is set: for what the
 * page tells only once, as the phone may be put away just then.
 */
export function useContentFrameEventListener<Name extends keyof PageEvents & string>(
  eventName: Name,
  handler: (payload: PageEvents[Name]) => void,
  { evenWhenInactive = false, isIgnored = false } = {},
): void {
  const latestHandler = useLiveValueRef(handler)
  const isListening =
    globalState((state) => evenWhenInactive || state.mobileAppState === 'active') && !isIgnored

  useEffect(() => {
    if (!isListening) {
      return
    }
    const listener = (payload: PageEvents[Name]) => latestHandler.current(payload)
    portalGate.on(eventName, listener)
    return () => portalGate.off(eventName, listener)
  }, [eventName, isListening])
}

export function registerContentFrameChannel(): void {
  convertHtmlToText.register((html, documentUrl) =>
    contentFrame.convertHtmlToText(html, documentUrl),
  )
}
