/*
 * Draws two tabs over a sliding pad that marks the visible one. The parent owns the choice: a
 * press calls setVisiblePanel, and the pad moves once visiblePanel comes back changed. The pad's
 * place also depends on the row's measured width, so layout feeds the same animation as a press.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, TouchableOpacity, View } from 'react-native'
import { moveAlong } from '#/foundations/layout/sides'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { VisiblePanel } from '#/store/window/visiblePanel'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

const PADDING = 3
/**
 * The order here is the order on screen, and the pad's offset counts on Notebook being second of
 * two.
 */
const PANELS = [VisiblePanel.Info, VisiblePanel.Notebook]

interface NavLinksProps {
  visiblePanel: VisiblePanel
  setVisiblePanel: (panel: VisiblePanel) => void
  highlightCount: number
  hasDocNote?: boolean
}

/** Changes between the panels of the sidebar. */
export function NavLinks({
  visiblePanel,
  setVisiblePanel,
  highlightCount,
  hasDocNote = false,
}: NavLinksProps) {
  const styles = useStyleWithTheme(makeStyles)
  const [width, setWidth] = useState(0)
  // The pad is half the row wide and starts PADDING in, so this leaves PADDING free at the far end
  // too: in a row of 300 it covers 3 to 153, then moves by 144 to cover 147 to 297.
  const offset = moveAlong(visiblePanel === VisiblePanel.Notebook ? width / 2 - 2 * PADDING : 0)
  // Made once and kept across renders, so a new offset animates from where the pad stands.
  const [padOffset] = useState(() => new Animated.Value(offset))
  useEffect(() => {
    qvAnimatedTiming(padOffset, {
      toValue: offset,
      duration: 100,
      easing: Easing.ease,
      useNativeDriver,
    }).start()
  }, [padOffset, offset])
  return (
    <View
      role="tablist"
      style={styles.row}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <Animated.View style={[styles.pad, { transform: [{ translateX: padOffset }] }]} />
      {PANELS.map((panel) => (
        <TouchableOpacity
          key={panel}
          role="tab"
          aria-selected={panel === visiblePanel}
          style={styles.tab}
          onPress={() => setVisiblePanel(panel)}
        >
          <ThemedText size={15} secondary={panel !== visiblePanel}>
            {panel}
          </ThemedText>
          {panel === VisiblePanel.Notebook ? (
            <ThemedText tertiary size={13}>
              {highlightCount + (hasDocNote ? 1 : 0)}
            </ThemedText>
          ) : null}
        </TouchableOpacity>
      ))}
    </View>
  )
}

const makeStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      margin: 16,
      padding: PADDING,
      borderRadius: 20,
      backgroundColor: theme.uAlpha200,
    },
    pad: {
      position: 'absolute',
      top: PADDING,
      bottom: PADDING,
      start: PADDING,
      width: '50%',
      borderRadius: 17,
      backgroundColor: theme.backgroundElevated,
      borderWidth: isHighContrast ? 1 : 0,
      borderColor: theme.borderSecondary,
      ...theme.shadow100,
    },
    tab: {
      flex: 1,
      height: 34,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 6,
    },
  })
