import type { MouseEvent, SyntheticEvent } from 'react'
import { wasDrawnAt } from '#/ui/list/drawnCells'
import type { TouchArea as TouchAreaType } from '#/ui/list/TouchArea.types'

/** Of the last touch; no area where that has come too late. */
let start: { area?: Element; pointerId: number } | undefined

/** The focus counts as a touch: the Enter key acts on what has it. */
export const TouchArea: TouchAreaType = ({ onTouch, onEnd, children }) => (
  <div
    style={{ display: 'flex', flexDirection: 'column' }}
    onFocusCapture={onTouch}
    onPointerDownCapture={(event) => {
      const { currentTarget: area, pointerId } = event
      if (stopLateTouch(event)) {
        start = { pointerId }
      } else {
        start = { area, pointerId }
        onTouch()
      }
    }}
    onTouchStartCapture={stopLateTouch}
    onPointerUpCapture={onEnd}
    onPointerCancelCapture={onEnd}
    onClickCapture={stopForeignClick}
  >
    {children}
  </div>
)

/** Whether it was meant for what lay there before. */
function stopLateTouch(event: SyntheticEvent): boolean {
  const isLate = !wasDrawnAt(event.currentTarget.closest('[data-index]'), event.timeStamp)
  if (isLate) {
    event.stopPropagation()
  }
  return isLate
}

/** A browser sends the click to whatever lies under the finger by then. */
function stopForeignClick(event: MouseEvent): void {
  const { pointerId } = event.nativeEvent as PointerEvent
  if (start?.pointerId === pointerId && start.area !== event.currentTarget) {
    event.stopPropagation()
  }
}
