import { useNavigationState, useRoute } from '@react-navigation/native'
import type { ReactNode } from 'react'
import {
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  type ViewStyle,
} from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { SettingsButton } from '#/ui/settings-rows/SettingsButton'
import { SettingsHeader } from '#/ui/settings-rows/SettingsHeader'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { useFocusReturn } from '#/ui/window/focus'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/** On a tablet a row's switch stays within a glance of its title. */
const MAX_WIDTH = 640
/** The tab bar lies over the end of every screen. */
const ROOM_BELOW = 100

/** Of all that scrolls on such a screen. */
export const settingsBody = {
  width: '100%',
  maxWidth: MAX_WIDTH,
  alignSelf: 'center',
  paddingHorizontal: Spacing.baseHorizontalMargin,
  paddingBottom: ROOM_BELOW,
} satisfies ViewStyle

interface SettingsScreenProps {
  title: string
  /** The first screen: nothing to go back to, and a colour of its own. */
  isMain?: boolean
  bodyStyle?: StyleProp<ViewStyle>
  children: ReactNode
}

/** The frame of the settings' screens: a header, and a body that scrolls. */
export function SettingsScreen({
  title,
  isMain = false,
  bodyStyle,
  children,
}: SettingsScreenProps) {
  const theme = useTheme()
  const { key } = useRoute()
  // Whoever comes back goes on from the row that has led away.
  useFocusReturn(useNavigationState(({ routes, index }) => routes[index]!.key !== key))
  const backgroundColor = isMain ? theme.settingsBackground : theme.bgCanvas
  return (
    <QVSafeAreaView style={[styles.screen, { backgroundColor }]}>
      <SettingsHeader title={title} canGoBack={!isMain} />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[settingsBody, bodyStyle]}
      >
        {children}
      </ScrollView>
    </QVSafeAreaView>
  )
}

/** Says what a screen is for. */
export const Explanation = ({ size = 17, children }: { size?: number; children: ReactNode }) => (
  <ThemedText size={size} secondary={size < 17} style={[styles.text, { lineHeight: size * 1.35 }]}>
    {children}
  </ThemedText>
)

/** Stands above a list. */
export const Caption = ({
  style,
  children,
}: {
  style?: StyleProp<TextStyle>
  children: string
}) => (
  <ThemedText secondary role="heading" size={13} style={[styles.caption, style]}>
    {children}
  </ThemedText>
)

interface ActionRowProps {
  title: string
  onPress?: () => void
  color?: 'text' | 'textInteractive' | 'textError'
  isCentered?: boolean
}

/** A row that does something instead of leading somewhere. */
export function ActionRow({ title, onPress, color = 'text', isCentered = false }: ActionRowProps) {
  const theme = useTheme()
  return (
    <SettingsButton
      hideChevron
      size="medium"
      title={title}
      titleStyle={[{ color: theme[color] }, isCentered && styles.centered]}
      onPress={onPress}
    />
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  text: { marginTop: 16 },
  caption: { marginTop: 28, marginBottom: -8, letterSpacing: 0.5 },
  centered: { textAlign: 'center', fontWeight: '500' },
})
