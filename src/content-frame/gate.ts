import {
  CONTENT_FRAME_PORTAL,
  PAGE_GATE_NAME,
  type PageMethods,
  type PageSideGate,
  type Served,
} from '#/content-frame/messages'
import { pageWindow } from '#/content-frame/pageWindow'
import { PortalGate, type PortalMethods } from '#/foundations/portalGate'

let instanceToken: string | undefined

const gate = new PortalGate({
  getGateName: () => PAGE_GATE_NAME,
  portalName: CONTENT_FRAME_PORTAL,
  loggingColor: 'navy',
  loggingPrefix: '📖',
  sendMessage: (message) => {
    // A foreign page inside the document may reach the same bridge, but not know the token.
    pageWindow.ReactNativeWebView!.postMessage(JSON.stringify({ ...message, instanceToken }))
  },
})

/** The page's end of the channel to the app. */
export const portalGate = gate as unknown as PageSideGate

export function openGate(token: string | undefined, methods: Partial<Served<PageMethods>>): void {
  instanceToken = token
  gate.serve(methods as PortalMethods)
}
