import throttle from 'lodash-es/throttle'
import { Children, type ReactNode, useEffect, useMemo, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type SharedValue, useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

const REDRAW_INTERVAL = 300

export interface VirtualizedBottomSheetListProps {
  style?: StyleProp<ViewStyle>
  /** Rows of one height. */
  children?: ReactNode
  itemHeight?: number
  /** How many rows are kept above and below the sheet's position. */
  itemsToDisplay?: number
  /** Given by the sheet when the list stands directly among its children, not inside a component. */
  scrollPosition?: SharedValue<number>
}

/** A list that mounts only the rows near the sheet's position, in a box as tall as all of them. */
export function VirtualizedBottomSheetList({
  style,
  children,
  itemHeight = 57,
  itemsToDisplay = 35,
  scrollPosition,
}: VirtualizedBottomSheetListProps) {
  const [position, setPosition] = useState(0)
  const followPosition = useMemo(() => throttle(setPosition, REDRAW_INTERVAL), [])
  useEffect(() => () => followPosition.cancel(), [followPosition])
  useAnimatedReaction(
    () => scrollPosition?.value ?? 0,
    (current, previous) => {
      if (current !== previous) {
        scheduleOnRN(followPosition, current)
      }
    },
    [scrollPosition, followPosition],
  )

  const rows = Children.toArray(children)
  const { firstRow, endRow } = getRowWindow(position, itemHeight, itemsToDisplay)
  return (
    <View style={[styles.list, style, { height: rows.length * itemHeight }]}>
      <View style={{ transform: [{ translateY: firstRow * itemHeight }] }}>
        {rows.slice(firstRow, endRow)}
      </View>
    </View>
  )
}

/** `position` is that of the sheet's top: it grows below zero as the content scrolls. */
export function getRowWindow(position: number, itemHeight: number, itemsToDisplay: number) {
  const rowAtPosition = Math.floor(Math.abs(position) / itemHeight)
  return {
    firstRow: Math.max(rowAtPosition - itemsToDisplay, 0),
    endRow: rowAtPosition + itemsToDisplay,
  }
}

const styles = StyleSheet.create({
  list: { flexDirection: 'column', borderRadius: 12, overflow: 'hidden', marginTop: 16 },
})
