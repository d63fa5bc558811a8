import { clamp, debounce, isEqual, minBy, throttle } from 'lodash-es'
import { portalGate } from '#/content-frame/gate'
import {
  getHighlightElementsForId,
  getRangeOverElements,
  highlightElementSelector,
} from '#/content-frame/highlights/highlightElements'
import { highlightMarkup } from '#/content-frame/highlights/markup'
import {
  hideSelectionRectangles,
  showSelectionRectangles,
} from '#/content-frame/highlights/selectionRectangles'
import { getOpenDocument, getOpenDocumentOrThrow } from '#/content-frame/opening/openDocument'
import { contractRange } from '#/content-frame/ranges/contractRange'
import { findPositionNear } from '#/content-frame/ranges/findPositionNear'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { findPageEnd } from '#/content-frame/scrolling/findPageEnd'
import type { TurnDirection } from '#/content-frame/scrolling/PaginatedScrollingManager'
import { turnWithinChapter } from '#/content-frame/scrolling/scrollingManagers'
import { isHighlightableRange } from '#/content-frame/selection/highlightable'
import { getLastPress, isClickWithoutTouch } from '#/content-frame/selection/lastPress'
import { isAndroid } from '#/foundations/build/environmentFlags'
import type { HighlightResizeState } from '#/store/state/stateTree'

/**
 * A highlight is resized by dragging one of its handles. The page follows the finger by itself; the
 * app stores where it ended, and the highlight is then drawn there.
 */

const MOVES_INTERVAL_MS = 100
/** The reader must see the text that a finger is choosing. */
const LIFT_ABOVE_FINGER = isAndroid ? 32 : 16
/** The way on which the edge rises to there. At once, a slip would move it by lines. */
const LIFTING_DISTANCE = 80
/** No finger lies still, and the handle comes up under the one that taps the highlight. */
const FINGER_TREMBLE = 15
const POINTER_TREMBLE = 2

/** Time enough to let go at the last word of a page. */
const REST_BEFORE_TURN_MS = 1000
/** The finger still lies where the last page ended, and would take all of the new one. */
const WAY_AFTER_TURN = 40

/** By then the highlight is drawn at its new place, or never will be. */
const LONGEST_WAIT_FOR_APP_MS = 3000

/** In letters. Of the last word of a highlight, so few may be left between the mouse and its end. */
const LEFT_BY_MOUSE = 6

const HANDLE_SELECTOR = `.${highlightMarkup.highlightResizeHandleClassName}`

const REST: HighlightResizeState = {
  edgeResizeStartedFrom: null,
  highlightBeingResizedHasAlternativeColor: null,
  idOfHighlightBeingResized: null,
  idsOfHighlightsWithResizeHandlesShown: [],
  status: 'inactive',
}

let state = REST

interface Point {
  x: number
  y: number
}

interface Drag {
  /** Of the finger that holds the handle. Another may have lain on the screen before, and lift now. */
  pointerId: number
  handle: HTMLElement
  grabbedAt: Point
  pointer: Point
  hasSetOff: boolean
  /** The edge that stays where it is. */
  fixed: DomPosition
  /** The highlight as it was. */
  marked: Range
  /** By a mouse that has found the handle on its way. */
  isByChance: boolean
  /** What is chosen so far. */
  range: Range
  /** How far right of the edge and below its line the handle was taken. */
  grabbedBeside: Point
  /** At which the moving edge lies. */
  pageEnd?: TurnDirection
  /** Where the pointer was when the page turned. */
  turnedAt?: Point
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
  markContainer()
}

function markContainer(): void {
  const container = getOpenDocument()?.container
  if (container && container.dataset['qvHighlightResizeStatus'] !== state.status) {
    container.dataset['qvHighlightResizeStatus'] = state.status
    container.classList.toggle('is-emulating-selection', state.status !== 'inactive')
  }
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

export function tellPlaceOfResizeHandles(id: string): void {
  const handles = getHighlightElementsForId(id).flatMap((element) =>
    [...element.querySelectorAll(`${HANDLE_SELECTOR} > *`)].map((handle) => {
      const { top, right, bottom, left } = handle.getBoundingClientRect()
      return { top, right, bottom, left }
    }),
  )
  portalGate.emit('resize-handles-placed', { id, handles })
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
  turnPage.cancel()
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

/** The two of a short highlight reach over one another, and the browser gives the upper one. */
function findNearestHandle({ target, clientX, clientY }: PointerEvent): HTMLElement {
  const handles = [target as Element, ...document.elementsFromPoint(clientX, clientY)].flatMap(
    (element) => element.closest<HTMLElement>(HANDLE_SELECTOR) ?? [],
  )
  return minBy(handles, (handle) => {
    const { x, y, height } = handle.getBoundingClientRect()
    return Math.hypot(clientX - x, clientY - (y + height / 2))
  })!
}

function start(event: PointerEvent): void {
  const handle = findNearestHandle(event)
  const id = handle.closest<HTMLElement>(highlightElementSelector)?.dataset['highlightId']
  const range = getRangeOverElements(getHighlightElementsForId(id))
  if (!id || !range) {
    return
  }
  // Moves are heard also when they leave the page.
  handle.setPointerCapture(event.pointerId)
  getSelection()?.removeAllRanges()
  const isStart = handle.classList.contains(
    `${highlightMarkup.highlightResizeHandleClassName}--start`,
  )
  const fixed = isStart
    ? { node: range.endContainer, offset: range.endOffset }
    : { node: range.startContainer, offset: range.startOffset }
  const { left, top, bottom } = handle.getBoundingClientRect()
  const pointer = { x: event.clientX, y: event.clientY }
  drag = {
    pointerId: event.pointerId,
    handle,
    grabbedAt: pointer,
    pointer,
    hasSetOff: false,
    fixed,
    marked: range,
    isByChance: event.pointerType === 'mouse' && !handle.closest('[class*="--active"]'),
    range,
    grabbedBeside: { x: event.clientX - left, y: event.clientY - (top + bottom) / 2 },
  }
  setState({
    edgeResizeStartedFrom: isStart ? 'start' : 'end',
    highlightBeingResizedHasAlternativeColor: false,
    idOfHighlightBeingResized: id,
    status: 'native-selection-made-but-user-hasnt-started-resizing-yet',
  })
  showSelectionRectangles(range)
}

/** Some screens tell of a stylus as a touch without a size, which the browser gives as 1. */
const isFinger = ({ pointerType, width, height }: PointerEvent) =>
  pointerType === 'touch' && Math.max(width, height) > 1

const getDistance = ({ clientX, clientY }: PointerEvent, from: Point) =>
  Math.hypot(clientX - from.x, clientY - from.y)

function getTextPosition(event: PointerEvent, current: Drag): DomPosition | undefined {
  const { clientX, clientY, height } = event
  const { x, y } = current.grabbedBeside
  const lifted = isFinger(event)
    ? clamp((getDistance(event, current.grabbedAt) - FINGER_TREMBLE) / LIFTING_DISTANCE, 0, 1)
    : 0
  const beside = x * (1 - lifted)
  const below = y * (1 - lifted) + (height / 2 + LIFT_ABOVE_FINGER) * lifted
  const { container } = getOpenDocumentOrThrow()
  const point = { x: clientX - beside, y: Math.max(clientY - below, 0) }
  const near = findPositionNear(container, point.x, point.y)
  const line = near && createRange(near).getBoundingClientRect()
  // Above a paragraph, browsers answer with its beginning, wherever in the line the finger is.
  return line && line.height > 0 && point.y < line.top
    ? findPositionNear(container, point.x, line.top + line.height / 2)
    : near
}

/** A highlight goes on over the end of a page when its edge rests there. */
const turnPage = debounce(async () => {
  const current = drag
  const isTurned = current?.pageEnd && isDragging() && (await turnWithinChapter(current.pageEnd))
  if (isTurned && current === drag) {
    current.turnedAt = current.pointer
    showSelectionRectangles(current.range)
  }
}, REST_BEFORE_TURN_MS)

function watchPageEnd(current: Drag, position: DomPosition): void {
  const pageEnd = findPageEnd(position)
  if (pageEnd !== current.pageEnd) {
    current.pageEnd = pageEnd
    turnPage()
  }
}

/**
 * A handle comes up under the mouse that goes to the first letter of a highlight, to select its words once more. Whoever
 * comes to its other end means all of it, and what follows.
 */
function chooseRange({ fixed, marked, isByChance }: Drag, position: DomPosition): Range {
  const isAfter = createRange(fixed).comparePoint(position.node, position.offset) > 0
  const range = isAfter ? createRange(fixed, position) : createRange(position, fixed)
  const hasPassed =
    isAfter === (fixed.node === marked.endContainer && fixed.offset === marked.endOffset)
  if (!isByChance || !(hasPassed || isRestOfWord(range, position))) {
    return range
  }
  const whole = marked.cloneRange()
  if (hasPassed) {
    isAfter
      ? whole.setEnd(position.node, position.offset)
      : whole.setStart(position.node, position.offset)
  }
  return whole
}

function isRestOfWord(range: Range, { node, offset }: DomPosition): boolean {
  const text = range.toString()
  const [before, after] = [node.textContent!.slice(0, offset), node.textContent!.slice(offset)]
  const isWithinWord = /[\p{Ll}\p{Lu}]$/u.test(before) && /^[\p{Ll}\p{Lu}]/u.test(after)
  return !/[\p{L}\p{N}]/u.test(text) || (text.length < LEFT_BY_MOUSE && isWithinWord)
}

const followPointer = throttle((event: PointerEvent) => {
  const isAtTurn = drag?.turnedAt && getDistance(event, drag.turnedAt) < WAY_AFTER_TURN
  const position = drag?.handle.isConnected && !isAtTurn && getTextPosition(event, drag)
  if (!drag || !position) {
    return
  }
  drag.turnedAt = undefined
  watchPageEnd(drag, position)
  const range = chooseRange(drag, position)
  // White space alone would make a highlight that can't be seen.
  if (contractRange(range)) {
    drag.range = range
    showSelectionRectangles(range)
    setState({ status: 'actively-resizing' })
  }
}, MOVES_INTERVAL_MS)

function move(event: PointerEvent): void {
  const tremble = isFinger(event) ? FINGER_TREMBLE : POINTER_TREMBLE
  drag!.hasSetOff ||= getDistance(event, drag!.grabbedAt) > tremble
  drag!.pointer = { x: event.clientX, y: event.clientY }
  if (drag!.hasSetOff) {
    followPointer(event)
  }
}

function finish(event: PointerEvent): void {
  followPointer.flush()
  // Without its handle the highlight was drawn anew, and the fixed edge is no longer its own.
  const isKept = drag!.isByChance && drag!.range.toString() === drag!.marked.toString()
  const isMoved = state.status === 'actively-resizing' && drag!.handle.isConnected && !isKept
  const result = isMoved ? isHighlightableRange(drag!.range, { minimumWordCount: 0 }) : undefined
  if (result?.isValid) {
    drag!.endedAt = event.timeStamp
    portalGate.emit('valid-selection-completed', { finalEventName: event.type })
    return
  }
  resetHighlightResizeState()
  if (result?.reason === 'too-long') {
    portalGate.emit('too-long-selection-completed')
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
      } else if (!drag && event.button === 0 && isInResizeHandle(event.target)) {
        start(event)
      }
    },
    { signal },
  )
  const whileDragging = (
    name: 'pointermove' | 'pointerup' | 'pointercancel',
    handle: (event: PointerEvent) => void,
  ) =>
    document.addEventListener(
      name,
      (event) => isDragging() && event.pointerId === drag?.pointerId && handle(event),
      { signal },
    )
  whileDragging('pointermove', move)
  whileDragging('pointerup', finish)
  whileDragging('pointercancel', resetHighlightResizeState)

  // The page must neither scroll nor turn with the finger, and no text be selected.
  const keepToItself = (event: Event) => {
    // A handle comes up under the mouse, which may have come to click the highlight.
    const isPlainClick = isClickWithoutTouch(event) && getLastPress().isResting
    if (isInResizeHandle(event.target) && !isPlainClick) {
      event.stopPropagation()
    }
  }
  for (const name of ['touchstart', 'touchmove', 'touchend', 'click']) {
    container.addEventListener(name, keepToItself, { signal, capture: true, passive: true })
  }
  container.addEventListener(
    'mousedown',
    (event) => isInResizeHandle(event.target) && event.preventDefault(),
    { signal },
  )
}
