/*
 * Shows a centred pill with an icon and a label that hands its press to the caller. It keeps no
 * state: when it appears, and where, is up to whoever renders it.
 */
import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native'
import { AutoScrollDownIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/** Makes the transcript follow the video again. */
export function AutoScrollButton({
  onPress,
  style,
}: {
  onPress: () => void
  style?: StyleProp<ViewStyle>
}) {
  const theme = useTheme()
  // The touch area reaches 32 above the pill but 12 on the other sides.
  return (
    <View style={[styles.row, style]}>
      <TouchableOpacity
        role="button"
        hitSlop={{ top: 32, bottom: 12, left: 12, right: 12 }}
        style={[styles.pill, { backgroundColor: theme.iconInteractive }]}
        onPress={onPress}
      >
        <SvgIcon svg={AutoScrollDownIcon} color={theme.textInverse} style={styles.icon} />
        <ThemedText style={[styles.label, { color: theme.textInverse }]}>
          Resume auto-scroll
        </ThemedText>
      </TouchableOpacity>
    </View>
  )
}

/**
 * The separate left and right paddings override the general 6, which remains above and below.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center' },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    padding: 6,
    paddingRight: 12,
    paddingLeft: 8,
    borderRadius: 25,
  },
  icon: { marginRight: 2 },
  label: { fontSize: 13, fontWeight: '500', lineHeight: 18 },
})
