/*
 * Lays out the fonts, generates the page's font CSS for every value of Font, and looks on disk for
 * each file that the CSS names under /fonts/.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { Font } from '#/foundations/screenEnums'
import { generateAssetFontCss, getFurtherFontFaces } from '#/reading-page/fonts'
import { buildFonts } from './buildFonts.mjs'
import { root } from './workspace.mjs'

test('every font file that the reading page names is there', async () => {
  await buildFonts()
  const css = Object.values(Font)
    .map((fontName) => generateAssetFontCss({ fontName, cssFontName: 'X', platformOS: 'web' }))
    .map(({ styleContent }) => styleContent)
    .concat(getFurtherFontFaces('web'))
    .join()
  const names = [...css.matchAll(/url\("\/fonts\/([^"?]+)/g)].map(([, name]) => decodeURI(name))
  // If the pattern above stopped matching, the list would be empty and the next check would pass.
  expect(names.length).toBeGreaterThan(20)
  expect(names.filter((name) => !existsSync(`${root}/public/fonts/${name}`))).toEqual([])
})
