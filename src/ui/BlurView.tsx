import { StyleSheet, View } from 'react-native'
import { useTheme } from '#/ui/theming'

interface BlurViewProps {
  androidBackgroundColor?: string
  backgroundColor?: string
  /** Accepted and without effect: nothing shines through. */
  opacity?: number
  blurAmount?: number
}

/** The backdrop of a floating bar; place it before the bar's content. */
export function BlurView({ androidBackgroundColor, backgroundColor }: BlurViewProps) {
  const theme = useTheme()
  return (
    <View
      style={[
        StyleSheet.absoluteFill,
        { backgroundColor: androidBackgroundColor ?? backgroundColor ?? theme.bgCanvas },
      ]}
    />
  )
}
