import { useSyncExternalStore } from 'react'

/** A browser tells of its keyboard only by the part of the page that stays visible above it. */
export function useKeyboardHeight(): number {
  return useSyncExternalStore(subscribe, readKeyboardHeight)
}

function subscribe(onChange: () => void) {
  window.visualViewport?.addEventListener('resize', onChange)
  return () => window.visualViewport?.removeEventListener('resize', onChange)
}

function readKeyboardHeight(): number {
  const viewport = window.visualViewport
  // A page that is zoomed in shows less of itself too.
  return viewport && viewport.scale === 1 ? Math.max(window.innerHeight - viewport.height, 0) : 0
}
