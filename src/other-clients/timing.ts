import { useEffect, useRef, useState } from 'react'
import { useAnimatedValueListener } from '#/ui/motion/useAnimatedValueListener'

/**
 * The value once it has been quiet for `delayMs`; at once for the first change after each
 * `maxWaitMs`, and when `flushKey` changes.
 */
export function useDebounce<T>(
  value: T,
  delayMs: number,
  maxWaitMs?: number,
  flushKey?: unknown,
): T {
  const [debounced, setDebounced] = useState(value)
  const shouldFlush = useRef(false)

  // biome-ignore lint/correctness/useExhaustiveDependencies(flushKey): its change is the signal
  useEffect(() => {
    shouldFlush.current = true
  }, [flushKey])

  useEffect(() => {
    if (!maxWaitMs) {
      return
    }
    const interval = setInterval(() => {
      shouldFlush.current = true
    }, maxWaitMs)
    return () => clearInterval(interval)
  }, [maxWaitMs])

  useEffect(() => {
    if (shouldFlush.current) {
      shouldFlush.current = false
      setDebounced(() => value)
    }
    const timer = setTimeout(() => setDebounced(() => value), delayMs)
    return () => clearTimeout(timer)
  }, [value, delayMs])

  return debounced
}

export const useAnimatedValueXYListener = useAnimatedValueListener<{ x: number; y: number }>

/** Waits for every promise and never fails. */
export const promiseAllSettled = <T>(promises: Iterable<T>) => Promise.allSettled(promises)

/** Resolves at once: nothing in this app has to wait for a first tap, as audio does on a web page. */
export const onNextUserInteraction = (): Promise<void> => Promise.resolve()
