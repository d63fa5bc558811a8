import { portalGate } from '#/content-frame/gate'
import { isInResizeHandle } from '#/content-frame/highlights/resizing'
import { pageWindow } from '#/content-frame/pageWindow'
import { getFirstRangeFromSelectionIfNotEmpty } from '#/content-frame/ranges/selections'
import { isHighlightableSelection } from '#/content-frame/selection/highlightable'
import { getCurrentSelectionInfo } from '#/content-frame/selection/selectionInfo'

/**
 * The page hears nothing of a finger on the browser's own selection handles, only that the
 * selection changes. It is finished when it has been quiet for so long.
 */
const SETTLE_MS = 600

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
  }
}

const describeRange = (range: Range) => [
  ...[range.startContainer, range.startOffset, range.endContainer, range.endOffset],
]

class SelectionWatcher {
  /** The page's own scripts select text too, without anybody wanting a highlight. */
  private isReaders = false
  private isPointerDown = false
  private lastReported: unknown[] = []
  private timer: ReturnType<typeof setTimeout> | undefined

  onStart(): void {
    this.isReaders = true
  }

  onChange(): void {
    clearTimeout(this.timer)
    const range = getFirstRangeFromSelectionIfNotEmpty(getSelection())
    if (!range) {
      this.lastReported = []
    }
    const { isValid, reason } = isHighlightableSelection()
    if (!isValid) {
      portalGate.emit('invalid-selection-completed')
      if (reason !== 'too-short') {
        portalGate.emit('invalid-manual-selection-completed')
      }
    }
    if (!this.isPointerDown) {
      this.finishLater('selectionchange', SETTLE_MS)
    }
  }

  onPointerDown(): void {
    this.isPointerDown = true
    clearTimeout(this.timer)
    this.isReaders &&= getSelection()?.isCollapsed === false
  }

  onPointerUp({ type, pointerType, altKey }: PointerEvent): void {
    this.isPointerDown = false
    // A click lets an earlier selection go only after this event.
    this.finishLater(type, 0, pointerType === 'mouse' ? { isAltPressed: altKey } : {})
  }

  onPointerCancel({ type }: PointerEvent): void {
    this.isPointerDown = false
    this.finishLater(type, SETTLE_MS)
  }

  finishLater(finalEventName: string, wait: number, mouse = {}): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.finish(finalEventName, mouse), wait)
  }

  finish(finalEventName: string, mouse = {}): void {
    const range = getFirstRangeFromSelectionIfNotEmpty(getSelection())
    const isNew =
      range && describeRange(range).some((part, index) => part !== this.lastReported[index])
    if (!isNew || !this.isReaders) {
      return
    }
    report(finalEventName, mouse)
    const reported = getFirstRangeFromSelectionIfNotEmpty(getSelection())
    this.lastReported = reported ? describeRange(reported) : []
  }

  stop(): void {
    clearTimeout(this.timer)
  }
}

export function watchSelection(signal: AbortSignal): void {
  const watcher = new SelectionWatcher()
  const options = { signal }
  document.addEventListener('selectstart', () => watcher.onStart(), options)
  document.addEventListener('selectionchange', () => watcher.onChange(), options)
  document.addEventListener('pointerdown', () => watcher.onPointerDown(), options)
  document.addEventListener('pointerup', (event) => watcher.onPointerUp(event), options)
  document.addEventListener('pointercancel', (event) => watcher.onPointerCancel(event), options)
  document.addEventListener('contextmenu', onContextMenu, options)
  signal.addEventListener('abort', () => watcher.stop())

  function onContextMenu(event: MouseEvent): void {
    // A mouse asks for the browser's menu; a long press selects a word.
    const isTouch = (event as PointerEvent).pointerType !== 'mouse'
    if (isInResizeHandle(event.target) || (isTouch && pageWindow.isAutoHighlightingEnabled)) {
      event.preventDefault()
    }
    if (isTouch) {
      watcher.finish(event.type)
    }
  }
}
