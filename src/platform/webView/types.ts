import type { ComponentType, Ref } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

export interface WebViewHandle {
  /** Runs a script in the page; nothing comes back but what the page posts. */
  injectJavaScript(code: string): void
  /**
   * Hands plain data to the page's end of a message channel, `window.portalGateToForeground`. A
   * `FilePiece` in it arrives as it is.
   */
  sendToGate(message: object): void
}

export interface TextSelectionMenuItem {
  key: string
  label: string
}

export interface WebViewProps {
  ref?: Ref<WebViewHandle>
  /**
   * HTML of the app's own making runs without an origin: it reaches no storage, no cookie and no
   * other page. A page from an address has the origin of that address. Never changes while mounted.
   */
  source: { html: string } | { uri: string }
  style?: StyleProp<ViewStyle>
  /** A text that the page posted with `window.ReactNativeWebView.postMessage(text)`. */
  onMessage?: (text: string) => void
  /** Asked before the page goes to another address; false keeps it where it is. */
  shouldNavigate?: (url: string) => boolean
  /** Runs in the page after each load. */
  injectedJavaScript?: string
  onLoad?: () => void
  /** The page is gone (crashed, or replaced by something else): mount a new web view. */
  onGone?: () => void
  /** Appended to the user agent where the device allows it. */
  userAgentSuffix?: string
  /** For texts that lie on a picture of them, which the system's letter size doesn't enlarge. */
  keepsTextSize?: boolean
  showsVerticalScrollIndicator?: boolean
  overScrollMode?: 'always' | 'never'
  isDebuggable?: boolean
  /** An empty list hides the system's own menu over selected text. */
  textSelectionMenuItems?: TextSelectionMenuItem[]
  accessibilityLabel?: string
  testID?: string
}

export type WebViewComponent = ComponentType<WebViewProps>
