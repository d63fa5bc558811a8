/*
 * Gives the components of the design sheet the stored design settings and the actions that change
 * them. State is read from the store and handed to the actions hook, whose setters write back to
 * the store. A stored theme name that is not in the list is tolerated while rendering and then
 * replaced by an effect.
 */
import { useEffect } from 'react'
import {
  setCurrentGlintcardFont,
  setGlintcardDarkMode,
  updateCurrentGlintcardAspectRatio,
  updateCurrentGlintcardTheme,
  updateCurrentGlintcardVariant,
} from '#/glintcards/glintcardSettings'
import { GlintcardThemes } from '#/glintcards/themes/themes'
import type { GlintcardThemeVariant } from '#/glintcards/themes/themeTypes'
import {
  GlintcardFont,
  GlintcardThemeName,
  type GlintcardVariantId,
} from '#/store/settings/glintcardEnums'
import { globalState } from '#/store/state/globalState'

export function useGlintcardState() {
  const { currentThemeName, variantForTheme, aspectRatio, isDarkMode, currentFont } = globalState(
    ({ client }) => client.glintcard,
  )
  // An unknown theme name borrows the variants of the first theme, so there is a list to show. The
  // selected id is still looked up under the stored name, so the index can be -1.
  const { variants } =
    GlintcardThemes.find(({ id }) => id === currentThemeName) ?? GlintcardThemes[0]!
  const selectedVariantId = variantForTheme[currentThemeName]
  return {
    currentGlintCardThemeName: currentThemeName,
    aspectRatio,
    isDarkMode,
    currentFont,
    selectedVariantForThemeMap: variantForTheme,
    selectedVariantId,
    currentThemeVariants: variants,
    currentThemeVariantIndex: variants.findIndex(({ id }) => id === selectedVariantId),
  }
}

/**
 * The list must not be empty, since an unknown or undefined id falls back to its first entry.
 */
const findVariantInThemeById = (variants: GlintcardThemeVariant[], variantId: string | undefined) =>
  variants.find(({ id }) => id === variantId) ?? variants[0]!

export function useGlintcardActions({
  currentGlintCardThemeName: name,
}: {
  currentGlintCardThemeName: GlintcardThemeName
}) {
  const index = GlintcardThemes.findIndex(({ id }) => id === name)
  // Until this has replaced an unknown name, currentGlintcardTheme is undefined, and callers must
  // allow for that.
  useEffect(() => {
    if (index === -1) {
      void updateCurrentGlintcardTheme(GlintcardThemeName.Classic)
    }
  }, [index])
  return {
    currentGlintcardIndex: index,
    currentGlintcardTheme: GlintcardThemes[index],
    selectVariant: (id: GlintcardVariantId) => updateCurrentGlintcardVariant(name, id),
    findVariantInThemeById,
    setDarkMode: () => setGlintcardDarkMode(true),
    setLightMode: () => setGlintcardDarkMode(false),
    setSerif: () => setCurrentGlintcardFont(GlintcardFont.Serif),
    setSansSerif: () => setCurrentGlintcardFont(GlintcardFont.SansSerif),
    updateRatio: updateCurrentGlintcardAspectRatio,
  }
}
