// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { globalState } from '#/store/state/globalState'
import { resolveDisplayTheme, ThemeProvider } from '#/ui/ThemeProvider'
import { DARK_THEME, LIGHT_THEME, type Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

// The last column is the theme shown. `system` and an unknown name both go by the device, where
// null counts as light, and in the last row unloaded settings outweigh choice and device alike.
test.each([
  ['default', 'dark', true, 'default'],
  ['dark', 'light', true, 'dark'],
  ['system', 'dark', true, 'dark'],
  ['system', null, true, 'default'],
  ['Sepia', 'dark', true, 'dark'],
  ['default', 'light', false, 'dark'],
] as const)(
  'choice %s, device %s, settings loaded %s: %s',
  (chosenTheme, systemScheme, clientStateLoaded, shown) => {
    expect(resolveDisplayTheme({ chosenTheme, systemScheme, clientStateLoaded })).toBe(shown)
  },
)

const { client: settings } = globalState.getState()
/**
 * Spreads the settings read above, not the current ones, so each call starts from the same base.
 * That is why `theme: 'default'` alone also ends high contrast at the end of the last test.
 */
const set = (changes: Partial<typeof settings>) =>
  globalState.setState({ clientStateLoaded: true, client: { ...settings, ...changes } })

test('screens get the shared theme record, its opposite, and in high contrast its overlay', () => {
  set({ theme: 'default' })
  const { result, rerender } = renderHook(() => [useTheme(), useTheme(true)], {
    wrapper: ThemeProvider,
  })
  expect(result.current).toEqual([LIGHT_THEME, DARK_THEME])
  // `toEqual` would accept a copy; the hook has to return the shared record itself.
  expect(result.current[0]).toBe(LIGHT_THEME)

  set({ theme: 'dark', mobileIsEinkModeEnabled: true })
  rerender()
  expect(result.current.map(({ text }) => text)).toEqual(['white', 'black'])
  // A colour that high contrast doesn't replace still comes from the dark record.
  expect(result.current[0]!.iconDisabled).toBe(DARK_THEME.iconDisabled)
})

test('components of a kind share their styles, which follow theme and contrast', () => {
  const makeStyles = ({ text }: Theme, isHighContrast: boolean) => ({ text, isHighContrast })
  const renderStyles = (changes: Partial<typeof settings>) => {
    set(changes)
    return renderHook(() => useStyleWithTheme(makeStyles), { wrapper: ThemeProvider }).result
      .current
  }
  const plain = renderStyles({ theme: 'default' })
  expect(plain).toEqual({ text: LIGHT_THEME.text, isHighContrast: false })

  const highContrast = { theme: 'dark', mobileIsEinkModeEnabled: true } as const
  expect(renderStyles(highContrast)).toEqual({ text: 'white', isHighContrast: true })
  // The two sides come from separate mounts, so a memo inside one component couldn't make them
  // identical.
  expect(renderStyles(highContrast)).toBe(renderStyles(highContrast))
  // The first object is found again after the switch to high contrast and back, not built anew.
  expect(renderStyles({ theme: 'default' })).toBe(plain)
})
