import { textBlockTagNames } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import { onHighlightHovered } from '#/content-frame/highlights/appearance'
import {
  getRangeOverElements,
  highlightElementSelector,
} from '#/content-frame/highlights/highlightElements'
import { highlightMarkup } from '#/content-frame/highlights/markup'
import { isPressedImage } from '#/content-frame/imagePresses'
import type { HighlightIcon } from '#/content-frame/messages'
import { isPageTurnTap } from '#/content-frame/scrolling/scrollingManagers'
import { getSelectionInfoFromRange } from '#/content-frame/selection/selectionInfo'

const { highlightNoteIconClassName, highlightTagIconClassName } = highlightMarkup

const findHighlight = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>(highlightElementSelector) : null

function getClickedIcon(target: Element): HighlightIcon | null {
  if (target.closest(`.${highlightNoteIconClassName}`)) {
    return 'note'
  }
  return target.closest(`.${highlightTagIconClassName}`) ? 'tag' : null
}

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
    iconClicked: getClickedIcon(target),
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
    getSelection()?.removeAllRanges()
    portalGate.emit('highlight-double-clicked', {
      id: element.dataset['highlightId']!,
      // The first tap has brought up the handle, which reaches over the icons.
      iconClicked:
        document
          .elementsFromPoint(event.clientX, event.clientY)
          .map(getClickedIcon)
          .find(Boolean) ?? null,
    })
    return
  }
  const block = target.closest(textBlockTagNames.join(','))
  const range = block && getRangeOverElements([block])
  // Whoever leafs through quickly taps twice, too.
  if (range && !isPageTurnTap(event)) {
    const selectionInfo = getSelectionInfoFromRange(range, { shouldExpandToHighlightBounds: true })
    portalGate.emit('element-double-clicked', { selectionInfo })
  }
}

function onMouseMovedBetweenElements({ pointerType, target }: PointerEvent): void {
  if (pointerType === 'mouse') {
    onHighlightHovered(findHighlight(target)?.dataset['highlightId'] ?? null)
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
  for (const name of ['pointercancel', 'touchcancel'] as const) {
    document.addEventListener(name, () => portalGate.emit(name), { signal, passive: true })
  }
}
