import { useCallback, useEffect, useRef } from 'react'

export function useIsComposing(): () => boolean {
  const field = useRef<EventTarget | null>(null)
  useEffect(() => {
    const listeners = new AbortController()
    const follow = ({ type, target }: Event) => {
      field.current = type === 'compositionstart' ? target : null
    }
    for (const type of ['compositionstart', 'compositionend']) {
      document.addEventListener(type, follow, listeners)
    }
    return () => listeners.abort()
  }, [])
  // One that has left the screen no longer tells of its end.
  return useCallback(() => field.current !== null && field.current === document.activeElement, [])
}
