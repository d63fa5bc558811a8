/*
 * Adds a chevron to the end of the common settings row, unless told to hide it. The chevron takes
 * the place of `children`, which callers therefore can't pass.
 */
import { ChevronRightIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import {
  SettingsButtonBase,
  type SettingsButtonBaseProps,
} from '#/ui/settings-rows/SettingsButtonBase'
import { useTheme } from '#/ui/theming'

/** A row that leads somewhere. */
export function SettingsButton({
  hideChevron = false,
  ...rest
}: Omit<SettingsButtonBaseProps, 'children'> & { hideChevron?: boolean }) {
  const theme = useTheme()
  return (
    <SettingsButtonBase {...rest}>
      {hideChevron ? null : <SvgIcon svg={ChevronRightIcon} color={theme.iconPrimary} />}
    </SettingsButtonBase>
  )
}
