/*
 * Checks by identity that a dark variant with its own text colour gives the plain light theme, and
 * a light variant the plain dark one.
 */
import { expect, test } from 'vitest'
import { getInverseTheme } from '#/other-clients/themes'
import { HARROWIN_LIGHT_THEME, THEMES, type Theme } from '#/ui/themes/themes'

const { default: LIGHT, dark: DARK } = THEMES

test('the inverse of any theme is one of the two plain ones', () => {
  const highContrast: Theme = { ...DARK, text: 'white' }
  expect(getInverseTheme(highContrast)).toBe(LIGHT)
  expect(getInverseTheme(HARROWIN_LIGHT_THEME)).toBe(DARK)
})
