import type { OnWindowReturn } from './types'

const INTERVAL_MS = 1000

/** Events tell it only to the frame that has the keys, such as that of an open text. */
export const onWindowReturn: OnWindowReturn = (listener) => {
  let wasHere = document.hasFocus()
  const timer = setInterval(() => {
    const isHere = document.hasFocus()
    if (isHere && !wasHere) {
      listener()
    }
    wasHere = isHere
  }, INTERVAL_MS)
  return () => clearInterval(timer)
}
