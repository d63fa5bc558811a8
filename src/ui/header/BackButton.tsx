/*
 * Draws a header's back button: an arrow, followed by the previous screen's name if there is one,
 * or for an action the text alone. A press pops the given navigation and does nothing without one.
 */
import { StyleSheet, TouchableOpacity } from 'react-native'
import { BackIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { HeaderThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

interface BackButtonProps {
  /**
   * Asks for `pop` alone, so any object that has it will do.
   */
  navigation?: { pop(): void }
  previousName?: string
  /** A text in the interactive colour instead of an arrow: "Cancel". */
  isAction?: boolean
}

/**
 * An action needs a `previousName`: with the arrow gone, the button would otherwise show nothing
 * and only keep its label "Back".
 */
export function BackButton({ navigation, previousName, isAction = false }: BackButtonProps) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label={previousName || 'Back'}
      {...HEADER_BUTTON_TOUCH}
      style={[styles.button, isAction ? undefined : styles.withIcon]}
      onPress={() => navigation?.pop()}
    >
      {isAction ? null : <SvgIcon svg={BackIcon} color={theme.iconSecondary} />}
      {previousName ? (
        <HeaderThemedText
          secondary
          numberOfLines={1}
          style={[styles.label, isAction && { color: theme.textInteractive, fontWeight: '500' }]}
        >
          {previousName}
        </HeaderThemedText>
      ) : null}
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: { flexDirection: 'row', alignItems: 'center' },
  withIcon: { marginLeft: -8 },
  label: { fontSize: 17, lineHeight: 24, paddingLeft: 2, flexShrink: 1 },
})
