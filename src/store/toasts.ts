import type { ReactElement } from 'react'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { undoDocumentAction } from '#/store/syncingCalls'

/** The app's one transient notice. What is shown here is drawn by the `Toast` that the app mounts. */

export interface ToastOptions {
  content: string
  /** Every category looks the same. */
  category?: 'success' | 'error' | 'info' | 'warning' | 'default'
  /** Milliseconds; false: until it is dismissed. */
  duration?: number | false
  /** "Undo" where there is something to undo; empty for no button. */
  buttonText?: string
  onButtonClick?: () => void
  /** The event that the button undoes. */
  undoableUserEventId?: string
  /** Emitted on the app's event emitter when the button is pressed. */
  eventToEmitOnUndo?: string
  hasAnimatedSuccessIcon?: boolean
  link?: string
  linkTooltipContent?: string
}

/** A text with at most one button. */
export interface SimpleToast {
  title: string
  buttonText?: string
  onPress?: () => void
}

export type ToastContent = SimpleToast | ReactElement

/** The mounted component that shows toasts. */
export interface ToastHost {
  show(content: ToastContent, options?: { duration?: number }): () => void
  hide(): void
}

export const toastRef: { current: ToastHost | null } = { current: null }

const PLAIN_DURATION = 2000
export const UNDOABLE_DURATION = 4000

export function createToast({
  content,
  duration,
  buttonText,
  onButtonClick,
  undoableUserEventId,
  eventToEmitOnUndo,
}: ToastOptions): string {
  const isUndoable = Boolean(undoableUserEventId || eventToEmitOnUndo)
  const toast: SimpleToast = {
    // Callers hand on what they caught; an error is no text for people.
    title: typeof content === 'string' ? content : '',
    buttonText: buttonText ?? (isUndoable ? 'Undo' : undefined),
    onPress: () => {
      onButtonClick?.()
      if (undoableUserEventId) {
        void undoDocumentAction(undoableUserEventId, 'click')
      }
      if (eventToEmitOnUndo) {
        appEventEmitter.emit(eventToEmitOnUndo)
      }
      hideToast()
    },
  }
  const defaultDuration = isUndoable ? UNDOABLE_DURATION : PLAIN_DURATION
  showToast(toast, {
    duration: duration === false ? Number.POSITIVE_INFINITY : duration || defaultDuration,
  })
  return ''
}

/** Hides the toast that is shown or waits to be; there is never more than one. */
export function removeToast(_id?: string): void {
  hideToast()
}

/** What the app's last run has left undone is told before anything is drawn. */
let earlyToast: Parameters<ToastHost['show']> | undefined

/** Gives what hides the toast again. */
export function showToast(...toast: Parameters<ToastHost['show']>): () => void {
  if (toastRef.current) {
    return toastRef.current.show(...toast)
  }
  earlyToast = toast
  return hideToast
}

/** For the component, as it is mounted. */
export function showEarlyToast(): void {
  if (earlyToast) {
    toastRef.current?.show(...earlyToast)
    earlyToast = undefined
  }
}

export function hideToast(): () => void {
  earlyToast = undefined
  toastRef.current?.hide()
  return () => {}
}
