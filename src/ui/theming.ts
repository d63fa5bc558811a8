import { memoize } from 'lodash-es'
import { createContext, useContext } from 'react'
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
  return isHighContrast ? getHighContrastTheme(theme) : theme
}

const getHighContrastTheme = memoize((theme: Theme): Theme => {
  const overlays = isHarrowin() ? HARROWIN_HIGH_CONTRAST_THEMES : HIGH_CONTRAST_THEMES
  // The overlay follows the theme that is drawn: the inverse of dark gets the light one.
  return { ...theme, ...overlays[theme.type as ThemeType] }
})

export function useTheme(inverse = false): Theme {
  return getThemeObject(useThemeType(), inverse, useIsHighContrastMode())
}

type StyleFactory<Styles, Props> = (theme: Theme, props: Props) => Styles

/** Making styles is slow, most of all in a browser: all components of a kind share theirs. */
const getStyleTable = memoize((makeStyles: StyleFactory<unknown, unknown>) =>
  memoize((theme: Theme) => memoize((props: unknown) => makeStyles(theme, props))),
)

/** Define the factory outside the component: the styles are kept per factory. */
export function useStyleWithTheme<Styles>(
  makeStyles: StyleFactory<Styles, boolean>,
  inverse = false,
): Styles {
  return useStyleWithThemeAndProps(makeStyles, useIsHighContrastMode(), inverse)
}

/** The styles are also kept for each of the `props`, which should be few and are compared by identity. */
export function useStyleWithThemeAndProps<Styles, Props>(
  makeStyles: StyleFactory<Styles, Props>,
  props: Props,
  inverse = false,
): Styles {
  const getStyles = getStyleTable(makeStyles as StyleFactory<unknown, unknown>)
  return getStyles(useTheme(inverse))(props) as Styles
}
