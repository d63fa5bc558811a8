/*
 * Gathers the functions of the page into the one object through which the app calls them. Nearly
 * all are passed on as they are imported, so their behaviour is settled in their own modules, and
 * their names here are the names the app uses. The methods from `mobileMethods` are spread in
 * first, so an entry written below would replace one of the same name. Adding highlights is the
 * one call that gets a further step here.
 */
import { updateChunkedContent } from '#/content-frame/chunks/chunkedContent'
import {
  onHighlightActivated,
  onHighlightDeactivated,
  updateIcons,
} from '#/content-frame/highlights/appearance'
import {
  addHighlights,
  enlargeHighlights,
  getKnownHighlights,
  removeHighlights,
} from '#/content-frame/highlights/pageHighlights'
import {
  onResizeHighlightUserInteractionFinished,
  resetHighlightResizeStateIfWaitingForRender,
} from '#/content-frame/highlights/resizing'
import {
  scrollToTargetHighlight,
  setHighlightIdToScrollTo,
} from '#/content-frame/highlights/scrollTarget'
import { scrollToAnchor } from '#/content-frame/highlights/scrollToAnchor'
import { getSurroundingTextForHighlight } from '#/content-frame/highlights/surroundingText'
import { setPlayedFile } from '#/content-frame/listening/players'
import {
  hideWordBoundaryIndicator,
  setTtsWordBoundariesForVoice,
  updateWordBoundaryIndicator,
} from '#/content-frame/listening/readAlong'
import type { PageMethods, Served } from '#/content-frame/messages'
import { mobileMethods } from '#/content-frame/mobileMethods'
import {
  findInDocumentGoToOccurrence,
  findInDocumentInit,
  findInDocumentReset,
} from '#/content-frame/navigation/findInDocument'
import { destroy, init } from '#/content-frame/opening/manager'
import { clearSelection } from '#/content-frame/ranges/selections'
import { convertHtmlToText } from '#/content-frame/selection/convertHtmlToText'
import {
  getCurrentSelectionInfo,
  getFocusableElementIndexForSelection,
  getHighlightIdsInSelection,
  getHighlightIdsInSelector,
  getSelectionInfoForResizingHighlight,
  getSelectionInfoFromSelector,
  selectMatchingText,
} from '#/content-frame/selection/selectionInfo'

/** All that the app may call in the page. */
export const pageMethods: Served<PageMethods> = {
  ...mobileMethods,
  init,
  destroy,

  // The call inside reaches the imported function and not this method, since a method's name is
  // not in scope in its own body. The ids of the highlights that failed go back to the app
  // unchanged.
  addHighlights(highlights, shouldRenderImmediately) {
    const failedIds = addHighlights(highlights, shouldRenderImmediately)
    // Comes after the adding, since the highlight to scroll to may be among those just given.
    scrollToTargetHighlight()
    return failedIds
  },
  removeHighlights,
  enlargeHighlights,
  getKnownHighlights,
  updateIcons,
  onHighlightActivated,
  onHighlightDeactivated,
  setHighlightIdToScrollTo,
  scrollToAnchor,
  getSurroundingTextForHighlight,
  onResizeHighlightUserInteractionFinished,
  resetHighlightResizeStateIfWaitingForRender,

  setPlayedFile,

  getCurrentSelectionInfo,
  getSelectionInfoForResizingHighlight,
  getSelectionInfoFromSelector,
  getHighlightIdsInSelection,
  getHighlightIdsInSelector,
  getFocusableElementIndexForSelection,
  selectMatchingText,
  clearSelection,
  convertHtmlToText,

  updateChunkedContent,
  findInDocumentInit,
  findInDocumentGoToOccurrence,
  findInDocumentReset,
  setTtsWordBoundariesForVoice,
  updateWordBoundaryIndicator,
  hideWordBoundaryIndicator,
}
