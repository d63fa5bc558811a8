/*
 * Draws a section's heading with a chevron button that folds the section. It keeps no state: the
 * caller passes the flag in, gets the wanted value back on a press, and hides or shows the content
 * itself. The title is not pressable; it also serves as the button's label.
 */
import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { ChevronDownIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface ListHeaderCollapsibleProps {
  title: string
  isCollapsed: boolean
  /**
   * Gets the state that is wanted, not a bare signal to toggle. Until the caller stores it and
   * passes it back, the chevron does not turn.
   */
  setIsCollapsed: (isCollapsed: boolean) => void
  customStyles?: StyleProp<ViewStyle>
}

export function ListHeaderCollapsible({
  title,
  isCollapsed,
  setIsCollapsed,
  customStyles,
}: ListHeaderCollapsibleProps) {
  const theme = useTheme()
  return (
    <View style={[styles.header, customStyles]}>
      <ThemedText role="heading" style={styles.title}>
        {title}
      </ThemedText>
      <TouchableOpacity
        role="button"
        aria-label={title}
        aria-expanded={!isCollapsed}
        activeOpacity={1}
        hitSlop={10}
        onPress={() => {
          void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
          setIsCollapsed(!isCollapsed)
        }}
      >
        <SvgIcon
          svg={ChevronDownIcon}
          color={theme.iconSecondary}
          style={isCollapsed ? styles.turned : undefined}
        />
      </TouchableOpacity>
    </View>
  )
}

/**
 * Turned by 270 degrees, the chevron that points down points right, which marks a collapsed
 * section.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    paddingTop: 8,
    paddingRight: 8,
    marginVertical: 16,
  },
  title: { fontSize: 17, fontWeight: '600' },
  turned: { transform: [{ rotate: '270deg' }] },
})
