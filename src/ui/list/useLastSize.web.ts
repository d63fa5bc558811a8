import { type RefObject, useLayoutEffect } from 'react'
import type { View } from 'react-native'

const MEASURES = ['clientHeight', 'clientWidth'] as const

/**
 * A browser doesn't lay out what another screen covers, and its list would take rows without a height for a reason to
 * draw all that it has. They go on telling the size that they had last.
 */
export function useLastSize(cell: RefObject<View | null>): void {
  useLayoutEffect(() => {
    const element = cell.current as HTMLElement | null
    for (const name of element ? MEASURES : []) {
      const { get } = Object.getOwnPropertyDescriptor(Element.prototype, name)!
      let last = 0
      Object.defineProperty(element, name, {
        configurable: true,
        get() {
          last = get!.call(this) || last
          return last
        },
      })
    }
  }, [cell])
}
