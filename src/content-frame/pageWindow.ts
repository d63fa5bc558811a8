import type { PageSideGate, SafeAreaMargins } from '#/content-frame/messages'
import type { Theme } from '#/ui/themes/themes'

/** What the page keeps on its window: for the app's scripts, the header's markup, and a developer. */
export interface PageGlobals {
  /** Written into the page by its builder. */
  safeAreaMargins?: SafeAreaMargins
  theme?: Theme
  ReactNativeWebView?: { postMessage(text: string): void }

  initContentFrame?(options: { os: string; instanceToken?: string }): void
  portalGateToForeground?: PageSideGate
  osType?: string
  titleClicked?(): void
  /** What can be read aloud in the chunk on the screen. */
  tts?: { ttsAbleElements: HTMLElement[] }

  onHeaderImageLoaded?(): void
  onHeaderImageError?(): void
  onFaviconLoaded?(): void
  onFaviconError?(): void
  onSecondaryHeaderImageLoaded?(): void
  onSecondaryHeaderImageError?(): void
  reloadImagesThatFailedToLoad?(): void

  documentLoaded?: boolean
  isAutoHighlightingEnabled?: boolean
  isSlowChunkLoadingEnabled?: boolean
  isScrollingManagerFPSLoggingEnabled?: boolean

  /** Handles for the console of a developer. */
  s?: unknown
  cc?: unknown
  chunkedPos?: unknown
  findChunkContainerForNode?: unknown
}

export const pageWindow = globalThis as unknown as Window & PageGlobals
