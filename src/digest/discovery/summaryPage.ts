import { cleanOutsideHtml } from '#/digest/cleanOutsideHtml'
import { Category } from '#/foundations/documents/documentEnums'
import { WEB_CSS_FONTS } from '#/foundations/layout/typography'
import { Font } from '#/foundations/screenEnums'
import { generateAssetFontCss } from '#/reading-page/fonts'
import type { Theme } from '#/ui/themes/themes'

/** The service marks passages with this colour, which is too strong under light letters. */
const MARKED_STYLE = /\bstyle\s*=\s*("[^"]*#fbeeb8[^"]*"|'[^']*#fbeeb8[^']*')/g
const MARK_COLOR = 'rgba(247, 220, 31, 0.15)'

/** Lines break as they finally do only once the page has its width and its font. */
const TELL_HEIGHT = `addEventListener('load', () => document.fonts.ready.then(() => {
  const tell = () => innerWidth && window.ReactNativeWebView.postMessage(String(document.body.scrollHeight))
  setTimeout(tell, 100)
  addEventListener('resize', tell)
}))`

/** The page posts its height. */
export function buildSummaryPage(summary: string, theme: Theme, platformOS: string): string {
  const cssFontName = WEB_CSS_FONTS[Font.Inter]
  const { styleContent, links } = generateAssetFontCss({
    fontName: Font.Inter,
    cssFontName,
    platformOS,
  })
  // No style gets past the sanitiser, but an attribute of ours does.
  const body = cleanOutsideHtml(
    summary.replace(MARKED_STYLE, 'data-qv-marked="true"'),
    Category.Article,
  )
  return `<!DOCTYPE html>
<html>
  <head>
    <meta name="viewport" content="width=device-width, initial-scale=1">
    <style id="QVFontFamilyStyle" font-name="Inter">${styleContent}</style>
    ${links.join('')}
    <style>
      html, body { margin: 0; padding: 0; overflow: hidden; background: ${theme.backgroundElevated}; }
      body, a { color: ${theme.text}; font: 400 14px / 24px ${cssFontName}; overflow-wrap: anywhere; }
      body > :first-child { margin-top: 0; }
      body > :last-child { margin-bottom: 0; }
      img, video { max-width: 100%; }
      [data-qv-marked] { background-color: ${MARK_COLOR}; color: inherit; }
    </style>
    <script>${TELL_HEIGHT}</script>
  </head>
  <body>${body}</body>
</html>`
}
