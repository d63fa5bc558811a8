import { DisplayTheme } from '#/foundations/screenEnums'
import { useThemeType } from '#/ui/theming'

/** For every stack of screens: the status bar's texts stand out against the theme. */
export function useStatusBarOptions(): { statusBarStyle: 'light' | 'dark' } {
  return { statusBarStyle: useThemeType() === DisplayTheme.Default ? 'dark' : 'light' }
}
