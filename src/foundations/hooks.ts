import { isEqual, throttle } from 'lodash-es'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'

/** State beside a reference that holds the latest value set, even before the next render. */
export function useStatePlusLiveValueRef<T>(
  initialValue: T,
): [T, (next: T | ((current: T) => T)) => void, { readonly current: T }] {
  const [value, setStateValue] = useState(initialValue)
  const ref = useRef(value)
  const setValue = useCallback((next: T | ((current: T) => T)) => {
    const newValue = typeof next === 'function' ? (next as (current: T) => T)(ref.current) : next
    ref.current = newValue
    setStateValue(() => newValue)
  }, [])
  return [value, setValue, ref]
}

/** A reference to the value of the latest render. */
export function useLiveValueRef<T>(value: T): { readonly current: T } {
  const ref = useRef(value)
  ref.current = value
  return ref
}

/** Keeps its value while a new one is only another copy with the same content. */
export function useDeepEqualMemo<T>(value: T): T {
  const held = useRef(value)
  if (!isEqual(held.current, value)) {
    held.current = value
  }
  return held.current
}

/** Passes calls on to the function of the latest render, at most one every `waitMs`. */
// biome-ignore lint/suspicious/noExplicitAny: any function can be throttled
export function useThrottle<F extends (...args: any[]) => any>(
  fn: F,
  waitMs: number,
  {
    leading = true,
    trailing = false,
    extraDependencies = [],
  }: { leading?: boolean; trailing?: boolean; extraDependencies?: unknown[] } = {},
) {
  const latest = useRef(fn)
  useEffect(() => {
    latest.current = fn
  })
  return useMemo(
    () =>
      throttle((...args: Parameters<F>): ReturnType<F> => latest.current(...args), waitMs, {
        leading,
        trailing,
      }),
    [waitMs, leading, trailing, ...extraDependencies],
  )
}
