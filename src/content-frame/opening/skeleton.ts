/**
 * The elements that every reading page is built with. They are looked up before a document is in
 * the page, which may use the same ids and classes.
 */
const SELECTORS = {
  generatedStyles: '#generatedStyles',
  overflowHiddenEnforcer: '.overflow-hidden-enforcer',
  documentRoot: '.document-root',
  headerContainer: '#QVHeaderContainer',
  edgeGlowMaskContainer: '#edge-glow-mask-container',
  transcriptStatus: '#youtubeTranscriptStatusContainer',
  failedHighlightsMessage: '.failed-highlights-message-container',
  truncatedArticleMessage: '.truncated-paywall-article-message-container',
  documentTextContent: '#document-text-content',
  endOfReading: '#QVEndOfReading',
  bottomMargin: '.bottom-margin',
  imageCompareCanvas1: '#imageCompareCanvas1',
  imageCompareCanvas2: '#imageCompareCanvas2',
  ttsPositionStart: '.tts-position-indicator-start',
  ttsPositionEnd: '.tts-position-indicator-end',
  chunkLoadingSpinner: '.chunk-loading-spinner',
} as const

type SkeletonPart = keyof typeof SELECTORS

/**
 * Filled by `findSkeleton` and read by the two getters, which don't search the page again. Before
 * that call each part counts as missing.
 */
const elements = new Map<SkeletonPart, HTMLElement>()

export function findSkeleton(): void {
  for (const [part, selector] of Object.entries(SELECTORS) as [SkeletonPart, string][]) {
    // The first match in the page wins, so this has to run while no document can bring an element
    // with the same class. A part that isn't found gets no entry here; whether that matters is
    // left to whoever asks for it.
    const element = document.querySelector<HTMLElement>(selector)
    if (element) {
      elements.set(part, element)
    }
  }
}

export const getSkeletonElement = (part: SkeletonPart): HTMLElement | undefined =>
  elements.get(part)

/**
 * For parts without which the caller can't go on; `getSkeletonElement` is for those that may be
 * absent. The error names the selector, as in "No .document-root found".
 */
export function getSkeletonElementOrThrow(part: SkeletonPart): HTMLElement {
  const element = elements.get(part)
  if (!element) {
    throw new Error(`No ${SELECTORS[part]} found`)
  }
  return element
}
