/*
 * Draws the coloured areas beside a row that is being swiped, each with the label of a short and
 * of a long swipe. The panels lie just outside the row's edges and are meant to sit inside the
 * view that is dragged, so they come into sight as it moves. Colour and opacity follow the two
 * shared values in worklets, while the labels stay mounted and only trade opacity.
 */
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { isRTL } from '#/foundations/layout/sides'
import {
  getPanelOpacity,
  getShownZone,
  getSlotOfZone,
  type SwipeSlot,
  type SwipeThresholds,
  type SwipeZone,
} from '#/lists/row/swipeZones'
import type { DocListSwipeActions, ResolvedSwipeAction } from '#/lists/swipes/swipeActions'
import { SwipeIconsMap } from '#/lists/swipes/swipeIcons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useTheme } from '#/ui/theming'

interface SwipePanelsProps {
  actions: DocListSwipeActions
  totalDragOffset: SharedValue<number>
  gestureResult: SharedValue<SwipeZone | null>
  thresholds: SwipeThresholds
}

/**
 * Gives each slot a colour, also one without an action, so the panel style can look up any slot.
 * The long swipes have a default of their own.
 */
const getColors = (actions: DocListSwipeActions): Record<SwipeSlot, string> => ({
  left: actions.left?.color ?? BASE_COLORS.indigo40,
  leftLong: actions.leftLong?.color ?? BASE_COLORS.indigo60,
  right: actions.right?.color ?? BASE_COLORS.indigo40,
  rightLong: actions.rightLong?.color ?? BASE_COLORS.indigo60,
})

/** What comes into view at either side of a row that is drawn aside: the action that would be run. */
export function SwipePanels({
  actions,
  totalDragOffset,
  gestureResult,
  thresholds,
}: SwipePanelsProps) {
  const colors = getColors(actions)
  // One style serves both panels, as a row drawn to one side shows only the panel on the other.
  // The slot depends on the writing direction as well as on the zone, which is why isRTL goes
  // along.
  const panelStyle = useAnimatedStyle(() => {
    const zone = getShownZone(gestureResult.value, totalDragOffset.value)
    return {
      opacity: getPanelOpacity(totalDragOffset.value, thresholds),
      backgroundColor: colors[getSlotOfZone(zone, isRTL)],
    }
  })
  // Both labels lie in the same place, and exactly one of them is opaque at a time.
  const shortStyle = useAnimatedStyle(() => ({ opacity: isLong(gestureResult.value) ? 0 : 1 }))
  const longStyle = useAnimatedStyle(() => ({ opacity: isLong(gestureResult.value) ? 1 : 0 }))
  return (
    <>
      <Animated.View style={[styles.panel, styles.atStart, panelStyle]}>
        <Animated.View style={[styles.item, styles.itemAtStart, shortStyle]}>
          <Label action={actions.left} />
        </Animated.View>
        <Animated.View style={[styles.item, styles.itemAtStart, longStyle]}>
          <Label action={actions.leftLong} />
        </Animated.View>
      </Animated.View>
      <Animated.View style={[styles.panel, styles.atEnd, panelStyle]}>
        <Animated.View style={[styles.item, styles.itemAtEnd, shortStyle]}>
          <Label action={actions.right} isIconLast />
        </Animated.View>
        <Animated.View style={[styles.item, styles.itemAtEnd, longStyle]}>
          <Label action={actions.rightLong} isIconLast />
        </Animated.View>
      </Animated.View>
    </>
  )
}

/**
 * Called from animated styles on the UI thread, which the worklet directive makes possible. Before
 * a zone is reached the value is null, which counts as short.
 */
function isLong(zone: SwipeZone | null): boolean {
  'worklet'
  return zone === 'left-long' || zone === 'right-long'
}

/**
 * Draws nothing for a slot without an action, so only the coloured panel is left. With isIconLast
 * the order is reversed, which puts the text next to the row and the icon further out on both
 * sides.
 */
function Label({
  action,
  isIconLast = false,
}: {
  action?: ResolvedSwipeAction
  isIconLast?: boolean
}) {
  const { neutral95 } = useTheme()
  if (!action) {
    return null
  }
  return (
    <View style={[styles.label, isIconLast && styles.labelWithIconLast]}>
      <SvgIcon svg={SwipeIconsMap[action.icon]} color={neutral95} />
      <ThemedText numberOfLines={1} style={[styles.text, { color: neutral95 }]}>
        {action.docListName}
      </ThemedText>
    </View>
  )
}

/**
 * An end of 100% puts a panel wholly before the row's start, and a start of 100% wholly after its
 * end. Labels keep 40 from the edge they share with the row.
 */
const styles = StyleSheet.create({
  panel: { position: 'absolute', width: '200%', height: '100%', borderRadius: 8 },
  atStart: { end: '100%' },
  atEnd: { start: '100%' },
  item: { position: 'absolute', height: '100%', justifyContent: 'center' },
  itemAtStart: { end: 40 },
  itemAtEnd: { start: 40 },
  label: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  labelWithIconLast: { flexDirection: 'row-reverse' },
  text: { fontSize: 15, fontWeight: '500' },
})
