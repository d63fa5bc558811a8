import {
  SettingsButtonBase,
  type SettingsButtonBaseProps,
} from '#/ui/settings-rows/SettingsButtonBase'

/** A row that does something; its icon stands at the end. */
export function SettingsButtonWithIcon(props: SettingsButtonBaseProps) {
  return <SettingsButtonBase size="medium" iconPosition="right" {...props} />
}
