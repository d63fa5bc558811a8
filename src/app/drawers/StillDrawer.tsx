import {
  type DrawerNavigationOptions,
  useDrawerProgress,
  useDrawerStatus,
} from '@react-navigation/drawer'
import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { moveAlong } from '#/foundations/layout/sides'

export const STILL_DRAWER_OPTIONS: DrawerNavigationOptions = { overlayColor: 'transparent' }

/**
 * The library's drawer always slides. Its frame is see-through, so content that goes against the
 * slide by just as much is simply there or gone; so is the shade beside it.
 */
export function StillDrawer({ width, children }: { width: number; children: ReactNode }) {
  const progress = useDrawerProgress()
  const isOpen = useDrawerStatus() === 'open'
  const shade = { left: width, width: useWindowDimensions().width }
  const againstSlide = useAnimatedStyle(() => ({
    transform: [{ translateX: moveAlong((1 - progress.value) * width) }],
  }))
  return (
    <Animated.View style={[styles.content, { opacity: isOpen ? 1 : 0 }, againstSlide]}>
      {children}
      <View style={[styles.shade, shade]} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  content: { flex: 1 },
  shade: {
    position: 'absolute',
    height: '100%',
    backgroundColor: 'rgba(0, 0, 0, 0.5)',
    pointerEvents: 'none',
  },
})
