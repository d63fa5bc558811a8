/*
 * Shows the state of the update check as a list item that restarts into a new update once one is
 * ready.
 */
import { useUpdateCheck } from '#/settings/updates/useUpdateCheck'
import { ListItem } from '#/ui/list/ListItem'
import { Spinner } from '#/ui/progress/Spinner'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

export function UpdateOTAAction() {
  const theme = useTheme()
  const { isChecking, isReady, text, restart } = useUpdateCheck()
  // An update that is ready while another check runs is held back: the item is greyed and has no
  // press handler, but no spinner shows. The spinner is for a check with nothing ready yet.
  const isEnabled = isReady && !isChecking
  return (
    <ListItem
      onPress={isEnabled ? restart : undefined}
      style={!isEnabled && { backgroundColor: theme.uAlpha100 }}
    >
      <SheetThemedText size={17} style={!isEnabled && { color: theme.textDisabled }}>
        {text}
      </SheetThemedText>
      {isChecking && !isReady ? <Spinner size={24} /> : null}
    </ListItem>
  )
}
