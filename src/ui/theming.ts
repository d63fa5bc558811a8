import { createContext, useContext, useMemo } from 'react'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { DisplayTheme } from '#/foundations/screenEnums'
import { useIsHighContrastMode } from '#/store/settings/displayModes'
import {
  HARROWIN_HIGH_CONTRAST_THEMES,
  HARROWIN_INVERSE_THEMES,
  HARROWIN_THEMES,
  HIGH_CONTRAST_THEMES,
  INVERSE_THEMES,
  THEMES,
  type Theme,
} from '#/ui/themes/themes'

/** The two display themes that a theme exists for. */
export type ThemeType = keyof typeof THEMES

export const ThemeContext = createContext<ThemeType>(DisplayTheme.Dark)

/** For choices by the kind of theme instead of by a colour: status bar, artwork, backdrop. */
export const useThemeType = (): ThemeType => useContext(ThemeContext)

export function getThemeObject(
  displayTheme: ThemeType,
  inverse: boolean,
  isHighContrast: boolean,
): Theme {
  const regular = isHarrowin() ? HARROWIN_THEMES : THEMES
  const inverted = isHarrowin() ? HARROWIN_INVERSE_THEMES : INVERSE_THEMES
  const theme = (inverse ? inverted : regular)[displayTheme]
  if (!isHighContrast) {
    return theme
  }
  const overlays = isHarrowin() ? HARROWIN_HIGH_CONTRAST_THEMES : HIGH_CONTRAST_THEMES
  // The overlay follows the theme that is drawn: the inverse of dark gets the light one.
  return { ...theme, ...overlays[theme.type as ThemeType] }
}

export function useTheme(inverse = false): Theme {
  const displayTheme = useThemeType()
  const isHighContrast = useIsHighContrastMode()
  return useMemo(
    () => getThemeObject(displayTheme, inverse, isHighContrast),
    [displayTheme, inverse, isHighContrast],
  )
}

/** Define the factory outside the component: the styles are kept per factory. */
export function useStyleWithTheme<Styles>(
  makeStyles: (theme: Theme, isHighContrast: boolean) => Styles,
  inverse = false,
): Styles {
  const theme = useTheme(inverse)
  const isHighContrast = useIsHighContrastMode()
  return useMemo(() => makeStyles(theme, isHighContrast), [theme, isHighContrast, makeStyles])
}

/** `props` is compared by identity: keep it between draws. */
export function useStyleWithThemeAndProps<Styles, Props>(
  makeStyles: (theme: Theme, props: Props) => Styles,
  props: Props,
  inverse = false,
): Styles {
  const theme = useTheme(inverse)
  return useMemo(() => makeStyles(theme, props), [theme, props, makeStyles])
}
