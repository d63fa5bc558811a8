/*
 * Draws one tile per theme as a radio group. The tile whose value equals client.theme in
 * globalState is marked as chosen, and a press passes the tile's value to setTheme. Only the
 * borders come from the current theme; the rest of a tile's look is fixed in TILES.
 */
import { LinearGradient } from 'expo-linear-gradient'
import { type StyleProp, StyleSheet, TouchableOpacity, View, type ViewStyle } from 'react-native'
import { MOBILE_FONTS } from '#/foundations/layout/typography'
import { DisplayTheme, Font } from '#/foundations/screenEnums'
import { setTheme } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { AutoThemeIcon, MoonIcon, SunIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useTheme } from '#/ui/theming'

/**
 * The colours do not depend on the current theme, so a tile previews its own theme whichever one
 * is on. Each face has two colours because LinearGradient needs at least two; a repeated colour
 * gives a plain surface. The const assertion keeps the pairs as tuples, where a plain array type
 * would lose their length.
 */
const TILES = [
  {
    value: DisplayTheme.Default,
    label: 'Light',
    icon: SunIcon,
    face: [BASE_COLORS.neutral100, BASE_COLORS.neutral100],
    iconColor: BASE_COLORS.black,
    labelColor: BASE_COLORS.neutral20,
  },
  {
    value: DisplayTheme.Dark,
    label: 'Dark',
    icon: MoonIcon,
    face: [BASE_COLORS.neutral10, BASE_COLORS.neutral10],
    iconColor: 'rgba(255, 255, 255, 0.8)',
    labelColor: 'white',
  },
  {
    value: DisplayTheme.System,
    label: 'Auto',
    icon: AutoThemeIcon,
    face: ['#CBBACC', '#2580B3'],
    iconColor: 'white',
    labelColor: 'white',
  },
] as const

export function ThemeSelector({ style }: { style?: StyleProp<ViewStyle> }) {
  const { borderFocus, borderSecondaryAlpha } = useTheme()
  // Compared with each tile's value for both aria-checked and the border. In the style list the
  // chosen border comes last, so on a chosen Light tile its width of 2 and its colour replace the
  // thin border of width 1 that this tile otherwise has.
  const chosen = globalState(({ client }) => client.theme)
  return (
    <View role="radiogroup" aria-label="Theme" style={[styles.row, style]}>
      {TILES.map(({ value, label, icon, face, iconColor, labelColor }) => (
        <TouchableOpacity
          key={value}
          role="radio"
          aria-checked={value === chosen}
          aria-label={label}
          style={styles.tile}
          onPress={() => void setTheme(value, { userInteraction: 'tap' })}
        >
          <LinearGradient
            colors={face}
            start={{ x: 0, y: 0.8 }}
            end={{ x: 1, y: 0 }}
            style={[
              styles.face,
              value === DisplayTheme.Default && {
                borderWidth: 1,
                borderColor: borderSecondaryAlpha,
              },
              value === chosen && { borderWidth: 2, borderColor: borderFocus },
            ]}
          >
            <SvgIcon svg={icon} color={iconColor} />
            <SheetThemedText size={11} style={[styles.label, { color: labelColor }]}>
              {label}
            </SheetThemedText>
          </LinearGradient>
        </TouchableOpacity>
      ))}
    </View>
  )
}

/**
 * A tile takes 71 plus 12 on each side, 95 in all, so the three need a width of 285.
 */
const styles = StyleSheet.create({
  row: { width: '100%', flexDirection: 'row', justifyContent: 'center', marginTop: 16 },
  tile: { width: 71, height: 72, marginHorizontal: 12 },
  face: { flex: 1, borderRadius: 6, alignItems: 'center', justifyContent: 'center', gap: 6 },
  label: { fontWeight: '500', fontFamily: MOBILE_FONTS.shared[Font.Inter] },
})
