import { createContext, type ReactNode, useContext, useRef } from 'react'
import { View } from 'react-native'
import { useInert } from '#/ui/window/useInert'

/** The id of its document, or of what else it shows. */
export const ShownPage = createContext<string | undefined>(undefined)

/** Of all pages that are drawn, only the buttons of the shown one can be reached. */
export function PagerPage({ id, children }: { id: string; children: ReactNode }) {
  const view = useRef<View>(null)
  useInert(view, id !== useContext(ShownPage))
  return <View ref={view}>{children}</View>
}
