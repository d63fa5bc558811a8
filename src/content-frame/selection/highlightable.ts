/*
 * Decides whether a range may become a highlight, and gives the reason when it may not. The
 * selection check first settles what counts as empty, then hands the range on screen to the
 * general check, which stops at the first failed test. Callers act on the reason: a selection that
 * is 'too-short' is still described to the app.
 */
import { getClosestHTMLElement, isEditableElement } from '#/content-frame/dom'
import { removeWordJoiners } from '#/content-frame/highlights/markup'
import { FEWEST_WORDS, type IsHighlightableRangeResult } from '#/content-frame/messages'
import { getOpenDocument } from '#/content-frame/opening/openDocument'
import { getImagesInRange } from '#/content-frame/ranges/contents'
import { getSelectedRangeOnScreen } from '#/content-frame/selection/getSelectedRangeOnScreen'
import { getWords } from '#/foundations/text/text'

const TOO_MANY_CHARACTERS = 10_000
/** Enough to hold the fewest words; counting them all would hold up a long selection. */
const CHARACTERS_TO_COUNT_WORDS_IN = 1000

const refuse = (reason: IsHighlightableRangeResult['reason']): IsHighlightableRangeResult => ({
  isValid: false,
  reason,
})

const hasImage = (range: Range): boolean => getImagesInRange(range).length > 0

export function isHighlightableRange(
  range: Range,
  { minimumWordCount = FEWEST_WORDS } = {},
): IsHighlightableRangeResult {
  const container = getOpenDocument()?.container
  if (!container) {
    return refuse('no-renderer')
  }
  // One end inside is enough; only a range with both ends outside is refused.
  if (!container.contains(range.startContainer) && !container.contains(range.endContainer)) {
    return refuse('not-in-container-node')
  }
  const text = range.toString()
  // Exactly 10,000 characters is already too long.
  if (text.length >= TOO_MANY_CHARACTERS) {
    return refuse('too-long')
  }
  const language = getClosestHTMLElement(range.startContainer)
    ?.closest('[lang]')
    ?.getAttribute('lang')
  // Trimmed before the cut, so that leading blanks don't use up the 1000 characters.
  const words = getWords(text.trim().slice(0, CHARACTERS_TO_COUNT_WORDS_IN), language)
  // An image makes up for missing words.
  return words.length < minimumWordCount && !hasImage(range)
    ? refuse('too-short')
    : { isValid: true }
}

/** Whether what the reader has selected may become a highlight by itself. */
export function isHighlightableSelection(): IsHighlightableRangeResult {
  const range = getSelectedRangeOnScreen()
  // While an editable element has the focus, any selection counts as empty.
  const isEmpty =
    !range ||
    isEditableElement(document.activeElement) ||
    (removeWordJoiners(range.toString()).trim() === '' && !hasImage(range))
  return isEmpty ? refuse('empty') : isHighlightableRange(range)
}
