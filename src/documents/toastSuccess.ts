import type { UserEvent } from '#/foundations/stateTypes'
import { createToast } from '#/store/toasts'

/** Offers to undo the event, where there is one. */
export function toastSuccess(content: string, userEvent?: UserEvent): void {
  createToast({ content, category: 'success', undoableUserEventId: userEvent?.id })
}
