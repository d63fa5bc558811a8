import type { Served } from '#/content-frame/messages'
import { PortalGate, type PortalMethods } from '#/foundations/portalGate'
import { type PageSidePdfGate, PDF_PORTAL, type PdfMethods } from '#/pdf-frame/messages'

const pageWindow = window as unknown as {
  ReactNativeWebView: { postMessage(text: string): void }
  portalGateToForeground?: PortalGate
}

/** One for both of the page's scripts. */
const portalGate = (pageWindow.portalGateToForeground ??= new PortalGate({
  getGateName: () => 'PdfFrame',
  portalName: PDF_PORTAL,
  sendMessage: (message) => pageWindow.ReactNativeWebView.postMessage(JSON.stringify(message)),
}))

/** The page's end of the channel to the app. */
export const gate = portalGate as unknown as PageSidePdfGate

export const openGate = (methods: Served<PdfMethods>): void =>
  portalGate.serve(methods as PortalMethods)
