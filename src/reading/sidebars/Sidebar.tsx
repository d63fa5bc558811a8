import { type ReactNode, useRef } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { type AnimatedStyle } from 'react-native-reanimated'
import { useInert } from '#/ui/window/useInert'

interface SidebarProps {
  width: number
  /** Where it is. */
  position: AnimatedStyle<ViewStyle>
  isVisible: boolean
  children: ReactNode
}

export function Sidebar({ width, position, isVisible, children }: SidebarProps) {
  const content = useRef<View>(null)
  useInert(content, !isVisible)
  return (
    <Animated.View style={[styles.sidebar, { width }, position]}>
      <View ref={content} style={styles.content} aria-hidden={!isVisible}>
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
