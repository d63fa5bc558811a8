import { DisplayTheme } from '#/foundations/screenEnums'
import type { Theme } from '#/ui/themes/themes'
import { DARK_THEME, LIGHT_THEME } from '#/ui/themes/themes'

/** Always one of the two plain themes, whatever variant is given. */
export function getInverseTheme(theme: Theme): Theme {
  return theme.type === DisplayTheme.Dark ? LIGHT_THEME : DARK_THEME
}
