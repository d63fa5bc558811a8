import { textBlockTagNames } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import {
  getIdOfActivatedHighlight,
  onHighlightHovered,
} from '#/content-frame/highlights/appearance'
import {
  getHighlightElementsForId,
  getRangeOverElements,
  highlightElementSelector,
} from '#/content-frame/highlights/highlightElements'
import { highlightMarkup, removeWordJoiners } from '#/content-frame/highlights/markup'
import { forgetSelected, getIdOfSelected } from '#/content-frame/highlights/pageHighlights'
import { getResizeRange, isInResizeHandle } from '#/content-frame/highlights/resizing'
import type { HighlightIcon } from '#/content-frame/messages'
import { isPressedImage } from '#/content-frame/pictures/pressedImages'
import {
  clearSelection,
  getSelectedRanges,
  setSelectedRanges,
} from '#/content-frame/ranges/selections'
import { isPageTurnTap } from '#/content-frame/scrolling/scrollingManagers'
import { getSelectionInfoFromRange } from '#/content-frame/selection/selectionInfo'

const { highlightNoteIconClassName, highlightTagIconClassName } = highlightMarkup

const findHighlight = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>(highlightElementSelector) : null

function getIcon(target: Element): HighlightIcon | null {
  if (target.closest(`.${highlightNoteIconClassName}`)) {
    return 'note'
  }
  return target.closest(`.${highlightTagIconClassName}`) ? 'tag' : null
}

/** The first tap, or the coming of the mouse, has brought up the handle, which reaches over the icons. */
const getClickedIcon = ({ clientX, clientY }: MouseEvent): HighlightIcon | null =>
  document.elementsFromPoint(clientX, clientY).map(getIcon).find(Boolean) ?? null

function onClick(event: MouseEvent): void {
  const target = event.target as Element
  const element = findHighlight(target)
  const isOthers =
    // A link inside a highlight is followed; a picture knows a press from a tap.
    target.closest('a') || isPressedImage(target) || getSelection()?.isCollapsed === false
  if (!element || isOthers) {
    return
  }
  event.stopPropagation()
  event.preventDefault()
  portalGate.emit('highlight-clicked', {
    highlightElementClassName: element.className,
    iconClicked: getClickedIcon(event),
    id: element.dataset['highlightId']!,
  })
}

function onDoubleClick(event: MouseEvent): void {
  const target = event.target as Element
  if (isPressedImage(target)) {
    // Its presses are answered by their touches.
    return
  }
  const element = findHighlight(target)
  if (element) {
    // A double click of the mouse has selected a word.
    clearSelection()
    portalGate.emit('highlight-double-clicked', {
      id: element.dataset['highlightId']!,
      iconClicked: getClickedIcon(event),
    })
    return
  }
  const block = target.closest(textBlockTagNames.join(','))
  const range = block && getRangeOverElements([block])
  // Whoever leafs through quickly taps twice, too.
  if (range && !isPageTurnTap(event)) {
    const selectionInfo = getSelectionInfoFromRange(range, { shouldExpandToHighlightBounds: true })
    // Told of the word too, the app would take it for the reader's next selection.
    clearSelection()
    portalGate.emit('element-double-clicked', { selectionInfo })
  }
}

function onMouseMovedBetweenElements({ pointerType, target, buttons }: PointerEvent): void {
  if (pointerType === 'mouse') {
    // Handles would lie in the way of a mouse that is selecting.
    const isSelecting = buttons !== 0 && !getResizeRange() && !isInResizeHandle(target)
    onHighlightHovered(isSelecting ? null : (findHighlight(target)?.dataset['highlightId'] ?? null))
  }
}

/** What somebody has selected for copying may have become a highlight by then. */
function onCopy(event: ClipboardEvent): void {
  const selection = getSelection()
  // In pages, a new one isn't activated.
  const id = getIdOfActivatedHighlight() ?? getIdOfSelected()
  const range = getRangeOverElements(getHighlightElementsForId(id))
  if (range && selection?.isCollapsed) {
    const caret = getSelectedRanges(selection)
    // A browser tells the lines of a text only where it is selected.
    setSelectedRanges(selection, [range])
    event.clipboardData?.setData('text/plain', removeWordJoiners(selection.toString()))
    setSelectedRanges(selection, caret)
    event.preventDefault()
  }
}

/** Answers what the reader does with highlights and paragraphs until `signal` ends it. */
export function watchHighlights(container: HTMLElement, signal: AbortSignal): void {
  container.addEventListener('click', onClick, { signal })
  container.addEventListener('dblclick', onDoubleClick, { signal })
  container.addEventListener('pointerover', onMouseMovedBetweenElements, { signal })
  container.addEventListener('pointerleave', () => onHighlightHovered(null), { signal })
  container.addEventListener(
    'touchstart',
    ({ target }) => {
      if (findHighlight(target)) {
        getSelection()?.removeAllRanges()
      }
    },
    { signal, passive: true },
  )
  document.addEventListener('copy', onCopy, { signal })
  document.addEventListener('pointerdown', forgetSelected, { signal, passive: true })
  for (const name of ['pointerdown', 'pointercancel', 'touchcancel'] as const) {
    document.addEventListener(name, () => portalGate.emit(name), { signal, passive: true })
  }
}
