/*
 * Reads and writes a variant's properties by their light names. Both ways choose the key through
 * `keyInUse`, so a value set in one mode is read back in that mode.
 */
import type { GlintcardThemeVariant as Variant } from '#/glintcards/themes/themeTypes'

export type TwinKey = Exclude<keyof Variant, 'id' | 'fontOverrides' | `dark${string}`>

function keyInUse<Key extends TwinKey>(variant: Variant, key: Key, isDarkMode: boolean): Key {
  // "textColor" becomes "darkTextColor". Where the twin is absent or empty, the light key is used,
  // even in dark mode.
  const darkKey = `dark${key[0]!.toUpperCase()}${key.slice(1)}` as Key
  return isDarkMode && variant[darkKey] ? darkKey : key
}

export const getThemePropertyWithDarkMode = <Key extends TwinKey>(
  variant: Variant,
  key: Key,
  isDarkMode: boolean,
): Variant[Key] => variant[keyInUse(variant, key, isDarkMode)]

/** Changes the variant in place. */
export function setThemePropertyWithDarkMode<Key extends TwinKey>(
  variant: Variant,
  key: Key,
  value: Variant[Key],
  isDarkMode: boolean,
): void {
  // Without a twin, a change made in dark mode therefore lands on the light property.
  variant[keyInUse(variant, key, isDarkMode)] = value
}
