/*
 * Checks the light and the dark theme: that they survive the way through JSON, that some
 * backgrounds are plain six-digit colours, and that texts stand out enough from their grounds by
 * the WCAG contrast ratio.
 */
import { expect, test } from 'vitest'
import { THEMES } from '#/ui/themes/themes'

const { default: LIGHT, dark: DARK } = THEMES

/** Alpha digits are appended to these. */
const SIX_DIGIT_COLORS = ['backgroundPrimary', 'backgroundElevated', 'settingsBackground'] as const

test.each([LIGHT, DARK])(
  'the $type theme suits the reading page and the places that fade it',
  (theme) => {
    expect(JSON.parse(JSON.stringify(theme))).toEqual(theme)
    for (const key of SIX_DIGIT_COLORS) {
      expect(theme[key]).toMatch(/^#[\da-f]{6}$/i)
    }
  },
)

test.each([
  ['text', 'backgroundPrimary', 7],
  ['text', 'backgroundElevated', 7],
  ['secondaryText', 'backgroundPrimary', 4.5],
  ['textInteractive', 'backgroundElevated', 4],
  ['toastText', 'toastBackground', 7],
  ['textInverse', 'bgInteractive', 4],
] as const)('%s can be read on %s', (text, background, contrast) => {
  for (const theme of [LIGHT, DARK]) {
    expect(getContrast(theme[text], theme[background])).toBeGreaterThan(contrast)
  }
})

function getContrast(one: string, other: string): number {
  // The lighter one goes on top, whatever the order of the arguments. Equal colours give 1, black
  // on white gives 1.05 / 0.05 = 21.
  const [light, dark] = [getLuminance(one), getLuminance(other)].sort((a, b) => b - a)
  return (light! + 0.05) / (dark! + 0.05)
}

function getLuminance(color: string): number {
  // The pairs of digits begin at 1, 3 and 5, behind the '#'. A colour written as rgba() would give
  // NaN.
  const [red, green, blue] = [1, 3, 5].map((start) => {
    const value = Number.parseInt(color.slice(start, start + 2), 16) / 255
    return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}
