import { useMemo } from 'react'
import { useLiveValueRef } from '#/foundations/hooks'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

/** While the value is missing its user gets one and the same fallback, however often it is built anew. */
export function useGlobalStateWithFallback<Value>(
  fallbackValue: Value,
  selector: (state: GlobalState) => Value | null | undefined,
  isEqual?: (a: Value | null | undefined, b: Value | null | undefined) => boolean,
): Value {
  if (!fallbackValue) {
    throw new Error('fallbackValue must be truthy, otherwise use globalState')
  }
  const selected = globalState(selector, isEqual)
  const fallbackRef = useLiveValueRef(fallbackValue)
  return useMemo(() => selected ?? fallbackRef.current, [selected])
}
