/*
 * Covers the style sheets where they meet: their order in the page, the margins, the font files,
 * the filter of the header picture and the light gradient. Complete sheets are searched as text,
 * while the filter is compared by its numbers. Most expectations are worked out by hand from the
 * rules in the tested modules.
 */
import { expect, test } from 'vitest'
import { Font } from '#/foundations/screenEnums'
import { getWebviewHorizontalMarginCss } from '#/reading-page/baseStyles'
import { generateAssetFontCss } from '#/reading-page/fonts'
import { generateHeaderImageFilterValues } from '#/reading-page/headerStyles'
import { getWebviewInnerStyle } from '#/reading-page/readingStyles'
import { testStyleProps } from '#/reading-page/testStyleProps'
import { DARK_THEME, LIGHT_THEME } from '#/ui/themes/themes'

test('the sheets of a view stand behind those that they override', () => {
  const css = getWebviewInnerStyle({
    ...testStyleProps,
    isPaginatedMode: true,
    isEmailOriginalView: true,
    areEpubOriginalStylesEnabled: true,
  })
  // Between rules of equal weight the later sheet wins, so this list fixes order and number alike.
  // A sheet without an id shows up as a bare `<style`.
  expect(css.match(/<style( id="\w+")?/g)).toEqual([
    '<style',
    '<style id="QVMarginStyle"',
    '<style id="QVFontFamilyStyle"',
    '<style',
    '<style id="QVHeaderStyles"',
    '<style id="QVTtsStyles"',
    '<style id="QVMainStyle"',
    '<style id="QVPaginationStyles"',
    '<style',
    '<style',
  ])
  // The 430px apply as long as `--picture-height` is not set.
  expect(css).toContain('max-height: var(--picture-height, 430px) !important')
})

// The rows fit a base of 16 plus the extra, with the margin of 40 added only on the tablet. An
// extra of -20 would give -4 and ends at 0.
test.each([
  [40, false, 0, 16],
  [40, true, 0, 56],
  [0, false, -4, 12],
  [0, false, -20, 0],
])('margin %i, tablet %s, extra %i: %i pixels', (margin, isTablet, extra, expected) => {
  expect(getWebviewHorizontalMarginCss(margin, isTablet, extra)).toContain(
    `padding-left: ${expected}px !important`,
  )
})

// One link per face: a variable font has two files, the other kind four. Files for single scripts
// are not preloaded, so Literata stays at 2.
test.each([
  [Font.Literata, 2],
  [Font.AtkinsonHyperlegible, 4],
  [Font.Times, 0],
  ['', 0],
] as const)('%s brings %i files', (fontName, count) => {
  const { links, styleContent } = generateAssetFontCss({
    fontName,
    cssFontName: "'X', serif",
    platformOS: 'android',
  })
  expect(links).toHaveLength(count)
  // The variable is set even where no file is declared, as for Times.
  expect(styleContent).toContain("--reading-editable-font-family: 'X', serif;")
})

// Opacity, saturation and average go in; saturation and opacity are expected. In the third row the
// dark average turns 1.7 into 2.1 and 0.25 into 0.45. In the last row the zero leads to the
// default.
test.each([
  [LIGHT_THEME, 0.5, 0.5, 0.5, 1.7, 0.25],
  [LIGHT_THEME, 0.5, 0.5, 0.9, 1.7, 0.4],
  [LIGHT_THEME, 0.5, 0.5, 0.2, 2.1, 0.45],
  [LIGHT_THEME, 0.5, 0.3, 0.2, 2.7, 0.45],
  [DARK_THEME, 0.05, 0.7, 0.3, 1.3, 0.6],
  [DARK_THEME, 0.05, 0.7, 0.1, 1.6, 0.6],
  [DARK_THEME, 0, 0.7, 0.1, 1, 0.5],
])('filter of the header image, case %#', (theme, o, s, a, saturation, opacity) => {
  expect(generateHeaderImageFilterValues(theme, o, s, a)).toEqual({ saturation, opacity })
})

// Bottom, middle and top of the gradient: 247 / 255 is 96.863%, and the upper end is white with no
// opacity left.
test('the light header runs out into the page', () => {
  const css = getWebviewInnerStyle(testStyleProps)
  expect(css).toContain('linear-gradient(0deg, rgb(96.863% 98.039% 98.431%) 0%')
  expect(css).toContain('rgb(99.216% 99.51% 99.608% / 0.25) 50%')
  expect(css).toContain('rgb(100% 100% 100% / 0) 100%)')
})
