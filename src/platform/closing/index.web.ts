import type { AskBeforeClosing } from './types'

const ask = (event: Event) => event.preventDefault()

export const askBeforeClosing: AskBeforeClosing = (isNeeded) => {
  if (isNeeded) {
    window.addEventListener('beforeunload', ask)
  } else {
    window.removeEventListener('beforeunload', ask)
  }
}
