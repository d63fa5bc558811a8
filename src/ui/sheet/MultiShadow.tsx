import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

interface MultiShadowProps {
  children?: ReactNode
  /** One shadow each; the last one ends up outermost. */
  shadowStyles: StyleProp<ViewStyle>[]
  /** What every layer gets. */
  styles?: StyleProp<ViewStyle>[]
  /** The layers still to draw. */
  count?: number
}

/** Several shadows at once: a view can cast only one, so this nests one view per shadow. */
export function MultiShadow({
  children,
  shadowStyles,
  styles,
  count = shadowStyles.length,
}: MultiShadowProps) {
  if (shadowStyles.length === 0 || count !== shadowStyles.length) {
    return children
  }
  return (
    <View style={[styles, shadowStyles.at(-1)]}>
      {count > 1 ? (
        <MultiShadow styles={styles} shadowStyles={shadowStyles.slice(0, -1)} count={count - 1}>
          {children}
        </MultiShadow>
      ) : (
        children
      )}
    </View>
  )
}
