import { type RefObject, useEffect } from 'react'
import type { View } from 'react-native'

/** For what is drawn but can't be seen: the Tab key passes over it. */
export function useInert(view: RefObject<View | null>, isInert: boolean): void {
  useEffect(() => {
    const element = view.current as HTMLElement | null
    if (element) {
      element.inert = isInert
    }
  }, [view, isInert])
}
