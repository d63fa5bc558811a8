import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { type AnimatedStyle } from 'react-native-reanimated'
import { HIDDEN } from '#/ui/window/tabOptions'

interface SidebarProps {
  width: number
  /** Where it is. */
  position: AnimatedStyle<ViewStyle>
  isVisible: boolean
  children: ReactNode
}

export function Sidebar({ width, position, isVisible, children }: SidebarProps) {
  return (
    <Animated.View style={[styles.sidebar, { width }, position]}>
      {/* A closed one keeps its size: without it, its lists would draw all of their rows. */}
      <View style={[styles.content, !isVisible && HIDDEN]} aria-hidden={!isVisible}>
        {children}
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  sidebar: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    start: 0,
    overflow: 'hidden',
    zIndex: 20,
  },
  content: { flex: 1 },
})
