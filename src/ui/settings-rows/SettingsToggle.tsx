/*
 * Puts a switch at the end of a settings row. Pressing the row and flipping the switch both end in
 * `onPress`, and neither changes the switch here: it shows `toggleValue`, which the caller has to
 * update.
 */
import {
  SettingsButtonBase,
  type SettingsButtonBaseProps,
} from '#/ui/settings-rows/SettingsButtonBase'
import { ThemedSwitch } from '#/ui/settings-rows/ThemedSwitch'

interface SettingsToggleProps extends Omit<SettingsButtonBaseProps, 'children' | 'onPress'> {
  toggleValue: boolean
  /** Without a value when the row is pressed, with the new one when the switch is flipped. */
  onPress?: (value?: boolean) => void
}

export function SettingsToggle({
  toggleValue,
  disabled = false,
  onPress,
  ...rest
}: SettingsToggleProps) {
  // `size` stands before the spread and can be overridden; `isControlNamed` stands after it and
  // can't.
  return (
    <SettingsButtonBase
      size="medium"
      {...rest}
      isControlNamed
      disabled={disabled}
      onPress={onPress && (() => onPress())}
    >
      <ThemedSwitch
        aria-label={rest.title}
        value={toggleValue}
        disabled={disabled}
        style={[{ marginLeft: 12 }, disabled && { opacity: 0.5 }]}
        onValueChange={(value) => onPress?.(value)}
      />
    </SettingsButtonBase>
  )
}
