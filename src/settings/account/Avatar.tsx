/*
 * Draws the initials of the signed-in profile in a coloured circle. The caller chooses only a
 * size, while name and colours come from the store and the theme.
 */
import { StyleSheet, View } from 'react-native'
import { DisplayTheme } from '#/foundations/screenEnums'
import { getAvatarInitials } from '#/settings/account/getAvatarInitials'
import { globalState } from '#/store/state/globalState'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * Value and type share the name, so callers write AvatarSize.Large and can also use AvatarSize as
 * a type. Without "as const" the type would widen to string and no longer fit the keys of
 * MEASURES.
 */
export const AvatarSize = { Small: 'Small', Medium: 'Medium', Large: 'Large' } as const
export type AvatarSize = (typeof AvatarSize)[keyof typeof AvatarSize]

const MEASURES = {
  Small: { diameter: 28, text: { fontSize: 13, fontWeight: '500' } },
  Medium: { diameter: 48, text: { fontSize: 23 } },
  Large: { diameter: 96, text: { fontSize: 40 } },
} as const

/**
 * Hidden from screen readers, which would otherwise read out stray letters. The text ignores the
 * system's font scaling, since the circle around it can't grow.
 */
export function Avatar({ size }: { size: AvatarSize }) {
  const { type, blue30, blue80 } = useTheme()
  const firstName = globalState(({ client }) => client.profile?.first_name)
  // The same two blues swap places: light letters on a dark circle in the dark theme, the reverse
  // in the others.
  const [backgroundColor, color] = type === DisplayTheme.Dark ? [blue30, blue80] : [blue80, blue30]
  // Half the diameter as radius makes the square a circle: Large is 96 wide, with corners of 48.
  const { diameter, text } = MEASURES[size]
  return (
    <View
      aria-hidden
      style={[
        styles.badge,
        { width: diameter, height: diameter, borderRadius: diameter / 2, backgroundColor },
      ]}
    >
      <ThemedText allowFontScaling={false} style={[text, { color }]}>
        {getAvatarInitials(firstName)}
      </ThemedText>
    </View>
  )
}

const styles = StyleSheet.create({ badge: { alignItems: 'center', justifyContent: 'center' } })
