/*
 * Draws a button with an icon above a one-line title, coloured by the current theme. It keeps no
 * state and leaves the action to the caller.
 */
import { StyleSheet } from 'react-native'
import { ListItem } from '#/ui/list/ListItem'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface DocumentActionButtonProps {
  title: string
  icon: Drawing
  onPress: () => void
}

/** One of several side by side. */
export function DocumentActionButton({ title, icon, onPress }: DocumentActionButtonProps) {
  const theme = useTheme()
  return (
    <ListItem style={styles.button} onPress={onPress}>
      <SvgIcon svg={icon} color={theme.iconSecondary} width={24} height={24} />
      <SheetThemedText size={13} numberOfLines={1} style={styles.title}>
        {title}
      </SheetThemedText>
    </ListItem>
  )
}

/**
 * With `flex: 1` the buttons in a row share its width equally. The height follows the content but
 * stays between 48 and 100.
 */
const styles = StyleSheet.create({
  button: {
    flex: 1,
    flexDirection: 'column',
    justifyContent: 'center',
    height: 'auto',
    minHeight: 48,
    maxHeight: 100,
    paddingVertical: 11,
    paddingHorizontal: 4,
    marginLeft: 1,
    gap: 2,
  },
  title: { lineHeight: 18 },
})
