// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { globalState } from '#/store/state/globalState'
import { resolveDisplayTheme, ThemeProvider } from '#/ui/ThemeProvider'
import { DARK_THEME, LIGHT_THEME } from '#/ui/themes/themes'
import { useTheme } from '#/ui/theming'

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

test('screens get the shared theme record, its opposite, and in high contrast its overlay', () => {
  const state = globalState.getState()
  const set = (client: Partial<typeof state.client>) =>
    globalState.setState({ clientStateLoaded: true, client: { ...state.client, ...client } })
  set({ theme: 'default' })
  const { result, rerender } = renderHook(() => [useTheme(), useTheme(true)], {
    wrapper: ThemeProvider,
  })
  expect(result.current).toEqual([LIGHT_THEME, DARK_THEME])
  expect(result.current[0]).toBe(LIGHT_THEME)

  set({ theme: 'dark', mobileIsEinkModeEnabled: true })
  rerender()
  expect(result.current.map(({ text }) => text)).toEqual(['white', 'black'])
  expect(result.current[0]!.iconDisabled).toBe(DARK_THEME.iconDisabled)
})
