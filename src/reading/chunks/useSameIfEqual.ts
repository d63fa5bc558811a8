import { isEqual } from 'lodash-es'
import { useRef } from 'react'

/** Gives the earlier value again while the new one is an equal copy. */
export function useSameIfEqual<T>(value: T): T {
  const held = useRef(value)
  if (!isEqual(held.current, value)) {
    held.current = value
  }
  return held.current
}
