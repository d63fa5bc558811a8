import { useEffect, useRef, useState } from 'react'
import { View, type ViewProps } from 'react-native'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'

/** A view that keeps clear of what the device's top and bottom edges cover. */
export function QVSafeAreaView({
  useMaxTop = false,
  style,
  ...rest
}: ViewProps & {
  /** Keeps the largest top inset seen, so that a hidden status bar moves nothing. */
  useMaxTop?: boolean
}) {
  const { top, bottom } = useSafeAreaInsets()
  const largestTop = useRef(top)
  const [paddingTop, setPaddingTop] = useState(top)
  useEffect(() => {
    largestTop.current = Math.max(largestTop.current, top)
    setPaddingTop(useMaxTop ? largestTop.current : top)
  }, [top, useMaxTop])
  return <View {...rest} style={[{ paddingTop, paddingBottom: bottom }, style]} />
}
