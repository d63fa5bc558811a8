import { isEqual, throttle } from 'lodash-es'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import {
  getHighlightElementsForId,
  getRangeOverElements,
  highlightElementSelector,
} from '#/content-frame/highlights/highlightElements'
import { highlightMarkup, isCustomHighlightChild } from '#/content-frame/highlights/markup'
import { getOpenDocument } from '#/content-frame/highlights/openDocument'
import {
  hideSelectionRectangles,
  showSelectionRectangles,
} from '#/content-frame/highlights/selectionRectangles'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { isHighlightableRange } from '#/content-frame/selection/highlightable'
import type { HighlightResizeState } from '#/store/state/stateTree'

/**
 * A highlight is resized by dragging one of its handles. The page follows the finger by itself; the
 * app stores where it ended, and the highlight is then drawn there.
 */

const MOVES_INTERVAL_MS = 100
/** The reader must see the text that a finger is choosing. */
const LIFT_ABOVE_FINGER = 32

/** By then the highlight is drawn at its new place, or never will be. */
const LONGEST_WAIT_FOR_APP_MS = 3000

const HANDLE_SELECTOR = `.${highlightMarkup.highlightResizeHandleClassName}`

const REST: HighlightResizeState = {
  edgeResizeStartedFrom: null,
  highlightBeingResizedHasAlternativeColor: null,
  idOfHighlightBeingResized: null,
  idsOfHighlightsWithResizeHandlesShown: [],
  status: 'inactive',
}

let state = REST

interface Drag {
  /** The edge that stays where it is. */
  fixed: DomPosition
  /** What is chosen so far. */
  range: Range
  /** How far below its line of text the handle was taken. */
  grabbedBelow: number
  /** Since then the app is storing what was chosen. */
  endedAt?: number
}
let drag: Drag | undefined

export const isInResizeHandle = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(HANDLE_SELECTOR) !== null

/** What the reader has chosen by dragging; nothing when no highlight is being resized. */
export const getResizeRange = (): Range | undefined => drag?.range

function setState(changes: Partial<HighlightResizeState>): void {
  const next = { ...state, ...changes }
  if (isEqual(next, state)) {
    return
  }
  state = next
  portalGate.emit('highlight-resize-state-updated', state)
  markResizeStatus()
}

/** Also to be called when the highlight was drawn anew. */
export function markResizeStatus(): void {
  for (const element of getHighlightElementsForId(state.idOfHighlightBeingResized)) {
    element.dataset['resizeStatus'] = state.status
  }
}

export function showResizeHandlesOf(ids: string[]): void {
  setState({ idsOfHighlightsWithResizeHandlesShown: ids })
}

export const isHighlightResizeWaitingForRender = (id: string | 'any'): boolean =>
  state.status === 'user-interaction-done-waiting-for-render' &&
  (id === 'any' || id === state.idOfHighlightBeingResized)

export function resetHighlightResizeState(): void {
  if (state.status === 'inactive') {
    return
  }
  for (const element of getHighlightElementsForId(state.idOfHighlightBeingResized)) {
    element.removeAttribute('data-resize-status')
  }
  followPointer.cancel()
  hideSelectionRectangles()
  drag = undefined
  setState({
    ...REST,
    idsOfHighlightsWithResizeHandlesShown: state.idsOfHighlightsWithResizeHandlesShown,
  })
  // The app was told of a selection that could be highlighted.
  portalGate.emit('invalid-selection-completed')
}

export function resetHighlightResizeStateIfWaitingForRender(id: string | 'any'): void {
  if (isHighlightResizeWaitingForRender(id)) {
    resetHighlightResizeState()
  }
}

export function resetHighlightResizeStateIfOneOf(ids: readonly string[]): void {
  const id = state.idOfHighlightBeingResized
  if (id && ids.includes(id) && !isHighlightResizeWaitingForRender(id)) {
    resetHighlightResizeState()
  }
}

export function onResizeHighlightUserInteractionFinished(): void {
  if (state.status !== 'inactive') {
    setState({ status: 'user-interaction-done-waiting-for-render' })
  }
}

function start(event: PointerEvent): void {
  const handle = (event.target as Element).closest<HTMLElement>(HANDLE_SELECTOR)!
  const id = handle.closest<HTMLElement>(highlightElementSelector)?.dataset['highlightId']
  const range = getRangeOverElements(getHighlightElementsForId(id))
  if (!id || !range) {
    return
  }
  resetHighlightResizeState()
  // Moves are heard also when they leave the page.
  handle.setPointerCapture(event.pointerId)
  getSelection()?.removeAllRanges()
  const isStart = handle.classList.contains(
    `${highlightMarkup.highlightResizeHandleClassName}--start`,
  )
  const fixed = isStart
    ? { node: range.endContainer, offset: range.endOffset }
    : { node: range.startContainer, offset: range.startOffset }
  const { top, bottom } = handle.getBoundingClientRect()
  drag = { fixed, range, grabbedBelow: event.clientY - (top + bottom) / 2 }
  setState({
    edgeResizeStartedFrom: isStart ? 'start' : 'end',
    highlightBeingResizedHasAlternativeColor: false,
    idOfHighlightBeingResized: id,
    status: 'native-selection-made-but-user-hasnt-started-resizing-yet',
  })
  showSelectionRectangles(range)
}

function getTextPosition(
  { clientX, clientY, pointerType, height }: PointerEvent,
  { grabbedBelow }: Drag,
): DomPosition | undefined {
  const below = pointerType === 'touch' ? height / 2 + LIFT_ABOVE_FINGER : grabbedBelow
  const caret = document.caretRangeFromPoint(clientX, Math.max(clientY - below, 0))
  const isInText =
    caret &&
    getOpenDocument()?.container.contains(caret.startContainer) &&
    !getClosestHTMLElement(caret.startContainer, isCustomHighlightChild)
  return isInText ? { node: caret.startContainer, offset: caret.startOffset } : undefined
}

const followPointer = throttle((event: PointerEvent) => {
  const position = drag && getTextPosition(event, drag)
  if (!drag || !position) {
    return
  }
  const { fixed } = drag
  const isAfter = createRange(fixed).comparePoint(position.node, position.offset) > 0
  const range = isAfter ? createRange(fixed, position) : createRange(position, fixed)
  if (!range.collapsed) {
    drag.range = range
    showSelectionRectangles(range)
    setState({ status: 'actively-resizing' })
  }
}, MOVES_INTERVAL_MS)

function finish(event: PointerEvent): void {
  followPointer.flush()
  const isMoved = state.status === 'actively-resizing'
  if (isMoved && isHighlightableRange(drag!.range, { minimumWordCount: 0 }).isValid) {
    drag!.endedAt = event.timeStamp
    portalGate.emit('valid-selection-completed', { finalEventName: event.type })
  } else {
    resetHighlightResizeState()
  }
}

const isDragging = () => drag !== undefined && drag.endedAt === undefined

/** Answers drags of the handles until `signal` ends it. */
export function watchResizeHandles(container: HTMLElement, signal: AbortSignal): void {
  document.addEventListener(
    'pointerdown',
    (event) => {
      const isGivenUp = drag?.endedAt && event.timeStamp - drag.endedAt > LONGEST_WAIT_FOR_APP_MS
      if (isDragging() || isGivenUp) {
        // A second finger means something else.
        resetHighlightResizeState()
      } else if (isInResizeHandle(event.target)) {
        start(event)
      }
    },
    { signal },
  )
  const whileDragging = (
    name: 'pointermove' | 'pointerup' | 'pointercancel',
    handle: (event: PointerEvent) => void,
  ) => document.addEventListener(name, (event) => isDragging() && handle(event), { signal })
  whileDragging('pointermove', followPointer)
  whileDragging('pointerup', finish)
  whileDragging('pointercancel', resetHighlightResizeState)

  // The page must neither scroll nor turn with the finger, and no text be selected.
  const keepToItself = (event: Event) => {
    if (isInResizeHandle(event.target)) {
      event.stopPropagation()
    }
  }
  for (const name of ['touchstart', 'touchmove', 'touchend', 'click', 'dblclick']) {
    container.addEventListener(name, keepToItself, { signal, capture: true, passive: true })
  }
  container.addEventListener(
    'mousedown',
    (event) => isInResizeHandle(event.target) && event.preventDefault(),
    { signal },
  )
}
