import type { MouseEvent } from 'react'
import type { TouchArea as TouchAreaType } from '#/ui/list/TouchArea.types'

/** Of the last touch. */
let start: { area: Element; pointerId: number } | undefined

/** The focus counts as a touch: the Enter key acts on what has it. */
export const TouchArea: TouchAreaType = ({ onTouch, onEnd, children }) => (
  <div
    style={{ display: 'flex', flexDirection: 'column' }}
    onFocusCapture={onTouch}
    onPointerDownCapture={({ currentTarget: area, pointerId }) => {
      start = { area, pointerId }
      onTouch()
    }}
    onPointerUpCapture={onEnd}
    onPointerCancelCapture={onEnd}
    onClickCapture={stopForeignClick}
  >
    {children}
  </div>
)

/** A browser sends the click to whatever lies under the finger by then. */
function stopForeignClick(event: MouseEvent): void {
  const { pointerId } = event.nativeEvent as PointerEvent
  if (start?.pointerId === pointerId && start.area !== event.currentTarget) {
    event.stopPropagation()
  }
}
