import { useEffect } from 'react'

interface Value<State> {
  addListener(listener: (state: State) => void): string
  removeListener(id: string): void
}

/** Keeps the listener on the value while the component is mounted. */
export function useAnimatedValueListener<State = { value: number }>(
  value: Value<State> | null | undefined,
  listener: (state: State) => void,
): void {
  useEffect(() => {
    const id = value?.addListener(listener)
    return () => {
      if (id) {
        value?.removeListener(id)
      }
    }
  }, [value, listener])
}
