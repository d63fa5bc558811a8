/*
 * Tells the app about taps on the pages, as a tap on a highlight or a plain one. A tap on a link
 * is left to the link's own handler.
 */
import { gate } from '#/pdf-frame/gate'
import { getHighlightAt } from '#/pdf-frame/highlights'
import { showRemarkAt } from '#/pdf-frame/remarks'
import { hasSelection } from '#/pdf-frame/selection'
import { container, getPageViewAround } from '#/pdf-frame/viewer'

export function reportTaps(): void {
  let hadSelection = false
  // Captured as the finger lands, because the selection may be gone by the time the click arrives.
  container.addEventListener('pointerdown', () => (hadSelection = hasSelection()), true)
  container.addEventListener('click', ({ target, clientX, clientY }) => {
    if (!(target instanceof Element) || target.closest('a')) {
      return
    }
    // The click that ends a selection, or comes at the end of making one, means nothing else.
    if (!hadSelection && !hasSelection()) {
      showRemarkAt(target, clientX, clientY)
      const view = getPageViewAround(target)
      const id = view && getHighlightAt(view, clientX, clientY)
      void (id ? gate.emit('highlight-tapped', id) : gate.emit('tapped'))
    }
  })
}
