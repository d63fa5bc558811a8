/*
 * Lays its children out in a column and clips them to the rounded corners; a passed `style` comes
 * last and wins.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

/** A rounded block of `ListItem`s. */
export function List({ style, children }: { style?: StyleProp<ViewStyle>; children?: ReactNode }) {
  return <View style={[styles.list, style]}>{children}</View>
}

const styles = StyleSheet.create({
  list: { flexDirection: 'column', borderRadius: 12, overflow: 'hidden', marginTop: 16 },
})
