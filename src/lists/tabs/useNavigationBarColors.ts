/*
 * Sets dark system buttons for the default theme and light ones for any other, each time the
 * screen gains focus and when the theme changes while it has it. Nothing is put back on leaving.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import { DisplayTheme } from '#/foundations/screenEnums'
import { setNavigationBarButtons } from '#/platform/navigationBar'
import { useThemeType } from '#/ui/theming'

/** While the screen shows, the system's buttons stand out against its background. */
export function useNavigationBarColors({ isEnabled = true }: { isEnabled?: boolean } = {}): void {
  const themeType = useThemeType()
  useFocusEffect(
    useCallback(() => {
      if (isEnabled) {
        setNavigationBarButtons(themeType === DisplayTheme.Default ? 'dark' : 'light')
      }
    }, [isEnabled, themeType]),
  )
}
