import type { NativeStackNavigationOptions } from '@react-navigation/native-stack'
import { DisplayTheme } from '#/foundations/screenEnums'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { useThemeType } from '#/ui/theming'

/**
 * For every stack, and for a screen with a transition of its `own`: the status bar stands out against
 * the theme, and motion can be off.
 */
export function useStackOptions(own?: NativeStackNavigationOptions): NativeStackNavigationOptions {
  return {
    ...own,
    statusBarStyle: useThemeType() === DisplayTheme.Default ? 'dark' : 'light',
    animation: useMobileAreAnimationsDisabled() ? 'none' : (own?.animation ?? 'default'),
  }
}
