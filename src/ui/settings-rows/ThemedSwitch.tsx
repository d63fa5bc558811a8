import { Switch, type SwitchProps } from 'react-native'
import { useTheme } from '#/ui/theming'

export function ThemedSwitch(props: SwitchProps) {
  const theme = useTheme()
  // The browser's switch has a thumb colour of its own for "on".
  const browserColors = { activeThumbColor: theme.switchButton }
  return (
    <Switch
      {...props}
      {...browserColors}
      trackColor={{ false: theme.iconDisabled, true: theme.iconInteractive }}
      thumbColor={theme.switchButton}
    />
  )
}
