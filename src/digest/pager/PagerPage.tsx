import { createContext, type ReactNode, useContext, useRef } from 'react'
import { View } from 'react-native'
import { useInert } from '#/ui/window/useInert'

export const ShownPage = createContext(0)

/** Of all pages that are drawn, only the buttons of the shown one can be reached. */
export function PagerPage({ index, children }: { index: number; children: ReactNode }) {
  const view = useRef<View>(null)
  useInert(view, index !== useContext(ShownPage))
  return <View ref={view}>{children}</View>
}
