/*
 * Asks before unloading while that is needed, and remembers whether the page is hidden for good or
 * was shown again.
 */
import type { AskBeforeClosing, IsClosing } from './types'

/**
 * One shared function: adding it twice has no effect, and removal needs the same reference.
 */
const ask = (event: Event) => event.preventDefault()

export const askBeforeClosing: AskBeforeClosing = (isNeeded) => {
  if (isNeeded) {
    window.addEventListener('beforeunload', ask)
  } else {
    window.removeEventListener('beforeunload', ask)
  }
}

let isPageHidden = false
for (const name of ['pagehide', 'pageshow']) {
  window.addEventListener(name, () => {
    isPageHidden = name === 'pagehide'
  })
}

export const isClosing: IsClosing = () => isPageHidden
