import { Switch, type SwitchProps } from 'react-native'
import { useTheme } from '#/ui/theming'

export function ThemedSwitch(props: SwitchProps) {
  const theme = useTheme()
  const browserProps = {
    // The browser's switch has a thumb colour of its own for "on".
    activeThumbColor: theme.switchButton,
    // There, the row that the switch stands in would take its click for a press too.
    onClick: (event: { stopPropagation(): void }) => event.stopPropagation(),
  }
  return (
    <Switch
      {...props}
      // On phones, a switch alone doesn't know the other name for it.
      accessibilityLabel={props['aria-label']}
      {...browserProps}
      trackColor={{ false: theme.iconDisabled, true: theme.iconInteractive }}
      thumbColor={theme.switchButton}
    />
  )
}
