import { useSyncExternalStore } from 'react'

/** The whole window, also while an on-screen keyboard covers a part of it. */
export const useWindowHeight = (): number => useSyncExternalStore(subscribe, readHeight)

const readHeight = () => window.innerHeight

function subscribe(onChange: () => void) {
  window.addEventListener('resize', onChange)
  return () => window.removeEventListener('resize', onChange)
}
