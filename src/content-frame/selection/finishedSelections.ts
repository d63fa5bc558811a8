import { portalGate } from '#/content-frame/gate'
import { removeWordJoiners } from '#/content-frame/highlights/markup'
import { isInResizeHandle } from '#/content-frame/highlights/resizing'
import { pageWindow } from '#/content-frame/pageWindow'
import { isSelectionHandled, markSelectionAsHandled } from '#/content-frame/ranges/selections'
import { endDragOnPage } from '#/content-frame/selection/endDragOnPage'
import { isHighlightableSelection } from '#/content-frame/selection/highlightable'
import { getLastPress } from '#/content-frame/selection/lastPress'
import { getCurrentSelectionInfo } from '#/content-frame/selection/selectionInfo'
import { isAndroid } from '#/foundations/build/environmentFlags'

/**
 * The page hears nothing of a finger on the browser's own selection handles, only that the
 * selection changes. It is finished when it has been quiet for so long.
 */
const SETTLE_MS = 600
/**
 * Android asks for its menu when a handle is let go; until then, quiet means hesitation. So it does between two keys,
 * which some people press slowly.
 */
const SETTLE_SLOWLY_MS = 4000
/** Nothing is highlighted yet, and the button that does it must know the newest selection. */
const SETTLE_FOR_BUTTON_MS = 100

function getSettleTime(isByKeys = false): number {
  if (!pageWindow.isAutoHighlightingEnabled) {
    return SETTLE_FOR_BUTTON_MS
  }
  return isAndroid || isByKeys ? SETTLE_SLOWLY_MS : SETTLE_MS
}

/** Tells the app that the selection may become a highlight: by itself, or when the reader asks. */
function report(finalEventName: string, mouse: { isAltPressed?: boolean }): void {
  const { isValid, reason } = isHighlightableSelection()
  const selectionInfo =
    isValid || reason === 'too-short'
      ? getCurrentSelectionInfo({ shouldExpandToHighlightBounds: true })
      : undefined
  const payload = { ...mouse, selectionInfoExpandedToHighlightBounds: selectionInfo }
  if (!isValid) {
    portalGate.emit('invalid-selection-completed')
  }
  if (selectionInfo) {
    portalGate.emit('valid-manual-selection-completed', payload)
  } else {
    portalGate.emit('invalid-manual-selection-completed')
  }
  if (isValid) {
    portalGate.emit('valid-selection-completed', { ...payload, finalEventName })
  } else if (reason === 'too-long') {
    portalGate.emit('too-long-selection-completed')
  }
}

class SelectionWatcher {
  private isPointerDown = false
  /** A drag has just ended: the last change of its selection is told after that, and puts nothing off. */
  private isLifted = false
  /** By its keys, which are for copying: a book's page would become a highlight, together with those on it. */
  private isSelectingAll = false
  private isByKeys = false
  private timer: ReturnType<typeof setTimeout> | undefined

  onKeyDown({ key, ctrlKey, metaKey, shiftKey }: KeyboardEvent): void {
    this.leaveAllSelected()
    this.isByKeys = shiftKey
    this.isSelectingAll = (ctrlKey || metaKey) && (this.isSelectingAll || key.toLowerCase() === 'a')
  }

  /** A busy browser tells of the change only after the next key or press. */
  private leaveAllSelected(): void {
    if (this.isSelectingAll) {
      markSelectionAsHandled()
    }
  }

  onChange(): void {
    if (!this.isLifted) {
      clearTimeout(this.timer)
    }
    portalGate.emit('selection-change', removeWordJoiners(getSelection()?.toString() ?? ''))
    const { isValid, reason } = isHighlightableSelection()
    if (!isValid) {
      portalGate.emit('invalid-selection-completed')
      if (reason !== 'too-short') {
        portalGate.emit('invalid-manual-selection-completed')
      }
    }
    // After an empty one, the same words may be selected once more.
    if (reason === 'empty') {
      markSelectionAsHandled()
    }
    this.leaveAllSelected()
    if (!this.isPointerDown && !this.isLifted) {
      this.finishIn(getSettleTime(this.isByKeys), 'selectionchange')
    }
  }

  onPointerDown(): void {
    this.leaveAllSelected()
    this.isPointerDown = true
    this.isSelectingAll = false
    this.isByKeys = false
    this.isLifted = false
    clearTimeout(this.timer)
  }

  onPointerUp(event: PointerEvent): void {
    const { type, pointerType, altKey } = event
    this.isPointerDown = false
    this.isLifted = pointerType === 'mouse' && endDragOnPage(event)
    // A click lets an earlier selection go only after this event.
    this.finishIn(0, type, pointerType === 'mouse' ? { isAltPressed: altKey } : {})
  }

  onPointerCancel({ type }: PointerEvent): void {
    this.isPointerDown = false
    this.finishIn(getSettleTime(), type)
  }

  private finishIn(wait: number, finalEventName: string, mouse = {}): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.finish(finalEventName, mouse), wait)
  }

  finish(finalEventName: string, mouse = {}): void {
    this.isLifted = false
    if (!isSelectionHandled()) {
      report(finalEventName, mouse)
      markSelectionAsHandled()
    }
  }

  stop(): void {
    clearTimeout(this.timer)
  }
}

export function watchSelection(signal: AbortSignal): void {
  const watcher = new SelectionWatcher()
  const options = { signal }
  document.addEventListener('keydown', (event) => watcher.onKeyDown(event), options)
  document.addEventListener('selectionchange', () => watcher.onChange(), options)
  document.addEventListener('pointerdown', () => watcher.onPointerDown(), options)
  document.addEventListener('pointerup', (event) => watcher.onPointerUp(event), options)
  document.addEventListener('pointercancel', (event) => watcher.onPointerCancel(event), options)
  document.addEventListener(
    'contextmenu',
    (event) => {
      // A mouse asks for the browser's menu; a finger has selected a word, or let a handle go. The
      // event itself calls the last a mouse.
      const isTouch = getLastPress().pointerType !== 'mouse'
      if (isInResizeHandle(event.target) || (isTouch && pageWindow.isAutoHighlightingEnabled)) {
        event.preventDefault()
      }
      if (isTouch) {
        watcher.finish(event.type)
      }
    },
    options,
  )
  signal.addEventListener('abort', () => watcher.stop())
}
