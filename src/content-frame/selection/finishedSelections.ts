import { portalGate } from '#/content-frame/gate'
import { isInResizeHandle } from '#/content-frame/highlights/resizing'
import { pageWindow } from '#/content-frame/pageWindow'
import { isSelectionHandled, markSelectionAsHandled } from '#/content-frame/ranges/selections'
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

class SelectionWatcher {
  private isPointerDown = false
  private timer: ReturnType<typeof setTimeout> | undefined

  onChange(): void {
    clearTimeout(this.timer)
    const { isValid, reason } = isHighlightableSelection()
    if (!isValid) {
      portalGate.emit('invalid-selection-completed')
      if (reason !== 'too-short') {
        portalGate.emit('invalid-manual-selection-completed')
      }
    }
    if (reason === 'empty') {
      // The same words may be selected once more.
      markSelectionAsHandled()
    }
    if (!this.isPointerDown) {
      this.finishIn(SETTLE_MS, 'selectionchange')
    }
  }

  onPointerDown(): void {
    this.isPointerDown = true
    clearTimeout(this.timer)
  }

  onPointerUp({ type, pointerType, altKey }: PointerEvent): void {
    this.isPointerDown = false
    // A click lets an earlier selection go only after this event.
    this.finishIn(0, type, pointerType === 'mouse' ? { isAltPressed: altKey } : {})
  }

  onPointerCancel({ type }: PointerEvent): void {
    this.isPointerDown = false
    this.finishIn(SETTLE_MS, type)
  }

  private finishIn(wait: number, finalEventName: string, mouse = {}): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.finish(finalEventName, mouse), wait)
  }

  finish(finalEventName: string, mouse = {}): void {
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
  document.addEventListener('selectionchange', () => watcher.onChange(), options)
  document.addEventListener('pointerdown', () => watcher.onPointerDown(), options)
  document.addEventListener('pointerup', (event) => watcher.onPointerUp(event), options)
  document.addEventListener('pointercancel', (event) => watcher.onPointerCancel(event), options)
  document.addEventListener(
    'contextmenu',
    (event) => {
      // A mouse asks for the browser's menu, a long press has selected a word.
      const isTouch = (event as PointerEvent).pointerType !== 'mouse'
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
