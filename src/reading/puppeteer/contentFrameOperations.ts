import type {
  AppSideGate,
  KnownHighlight,
  PageMethods,
  Remote,
  SerializedLocation,
} from '#/content-frame/messages'
import type { Highlight } from '#/foundations/documents/documentTypes'

type Page = Remote<PageMethods>

/** What the puppeteer asks of the reading page. */
export interface ContentFrameOperations
  extends Pick<
    Page,
    | 'init'
    | 'destroy'
    | 'removeHighlights'
    | 'getCurrentSelectionInfo'
    | 'getSelectionInfoFromSelector'
    | 'getHighlightIdsInSelection'
    | 'getHighlightIdsInSelector'
    | 'getFocusableElementIndexForSelection'
    | 'onHighlightActivated'
    | 'onHighlightDeactivated'
    | 'updateIcons'
  > {
  addContentFrameEventListener: AppSideGate['on']
  removeContentFrameEventListener: AppSideGate['off']
  /** Resolves with the ids of those that failed. */
  addHighlights(highlights: Highlight[], shouldRenderImmediately?: boolean): Promise<string[]>
  /** For highlights that are drawn and now reach further. */
  enlargeHighlights(highlights: Highlight[]): Promise<void>
  getKnownHighlights(): Promise<Record<string, KnownHighlight>>
  /** Whether the view shows the highlight as the library has it. */
  areHighlightsEqual(highlight: Highlight, known: KnownHighlight): boolean
  getLocationStringFromHighlight(highlight: Highlight): SerializedLocation | undefined
  /** Only a reading page can do these. */
  readingPage?: Pick<
    Page,
    | 'getSelectionInfoForResizingHighlight'
    | 'resetHighlightResizeStateIfWaitingForRender'
    | 'onResizeHighlightUserInteractionFinished'
    | 'selectMatchingText'
    | 'clearSelection'
    | 'updateChunkedContent'
  >
}
