/*
 * Follows compositions anywhere on the page through listeners on the document, and remembers the
 * field in which one is going on.
 */
import { useCallback, useEffect, useRef } from 'react'
import { useLiveValueRef } from '#/foundations/hooks'

export function useIsComposing(onEnd?: () => void): () => boolean {
  const latestOnEnd = useLiveValueRef(onEnd)
  const field = useRef<EventTarget | null>(null)
  useEffect(() => {
    const listeners = new AbortController()
    const follow = ({ type, target }: Event) => {
      field.current = type === 'compositionstart' ? target : null
      if (!field.current) {
        latestOnEnd.current?.()
      }
    }
    for (const type of ['compositionstart', 'compositionend']) {
      // The controller serves as the options: its signal lets one abort remove both listeners.
      document.addEventListener(type, follow, listeners)
    }
    return () => listeners.abort()
  }, [])
  // One that has left the screen no longer tells of its end.
  return useCallback(() => field.current !== null && field.current === document.activeElement, [])
}
