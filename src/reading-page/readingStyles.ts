import { MOBILE_CSS_FONTS, MOBILE_DEFAULT_FONT } from '#/foundations/layout/typography'
import type { Font } from '#/foundations/screenEnums'
import {
  getBaseStyles,
  getTTSStyles,
  getWebviewHorizontalMarginCss,
} from '#/reading-page/baseStyles'
import { generateAssetFontCss, getFurtherFontFaces } from '#/reading-page/fonts'
import { getHeaderStyles } from '#/reading-page/headerStyles'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import {
  getDigestStyles,
  getOriginalEmailStyles,
  getPaginationStyles,
  getPDFPreviewStyles,
} from '#/reading-page/variantStyles'

const FONT_FAMILIES: Partial<Record<Font, string>> = MOBILE_CSS_FONTS

/**
 * Everything in the page's look that follows the reader's settings. The page replaces the whole block
 * whenever one of them changes. Later sheets win over earlier ones, but a plain rule here loses to the page's fixed
 * sheets (`styles/`), whose selectors weigh more.
 */
export function getWebviewInnerStyle(styleProps: WebviewStyleProps): string {
  const { deviceWidth, font, horizontalMargin, isTablet, platformOS, theme } = styleProps
  const fontCss = generateAssetFontCss({
    fontName: font,
    cssFontName: FONT_FAMILIES[font || MOBILE_DEFAULT_FONT] ?? FONT_FAMILIES[MOBILE_DEFAULT_FONT]!,
    platformOS,
  })
  return [
    styleProps.areEpubOriginalStylesEnabled && getEpubStyles(styleProps.shouldJustifyText),
    `<style id="QVMarginStyle">${getWebviewHorizontalMarginCss(horizontalMargin, isTablet)}</style>`,
    `<style id="QVFontFamilyStyle" font-name="${font}">${fontCss.styleContent}</style>`,
    fontCss.links.join(' '),
    getFixedStyles(styleProps),
    getHeaderStyles(styleProps),
    getTTSStyles(styleProps),
    getBaseStyles(styleProps),
    styleProps.isPaginatedMode && getPaginationStyles(styleProps),
    // Text that the system hyphenates can't be selected properly in Android's web view.
    platformOS === 'ios'
      ? '<style></style>'
      : '<style>.document-content { hyphens: initial !important; }</style>',
    styleProps.isDigestView && getDigestStyles(horizontalMargin, isTablet),
    styleProps.isPDFDigestPreview && getPDFPreviewStyles(theme),
    styleProps.isEmailOriginalView && getOriginalEmailStyles(deviceWidth),
  ]
    .filter(Boolean)
    .join('\n')
}

function getFixedStyles({
  fontSize,
  isRtl,
  lineHeight,
  platformOS,
  shouldJustifyText,
}: WebviewStyleProps): string {
  // The reader's own choice holds for every line, whatever letters it begins with.
  const lineStart = isRtl ? 'right' : 'start'
  return `<style>
    ${getFurtherFontFaces(platformOS)}
    :root {
      --reading-editable-font-size: ${fontSize};
      --reading-editable-line-height: ${lineHeight};
      --reading-editable-text-justify: ${shouldJustifyText ? 'justify' : lineStart};
    }
    #generatedStyles {
      display: none;
    }
    .display-none {
      display: none !important;
    }
    .image-compare-canvas {
      display: none;
    }
  </style>`
}

function getEpubStyles(shouldJustifyText: boolean): string {
  const hyphenation = `
      -webkit-hyphens: auto;
      hyphens: auto;
      -webkit-hyphenate-limit-chars: 2 2 2;
      hyphenate-limit-chars: 2 2 2;
      -webkit-hyphenate-limit-before: 2;
      -webkit-hyphenate-limit-after: 2;
      -webkit-hyphenate-limit-lines: 4;
      hyphenate-limit-lines: 4;
      -webkit-hyphenate-limit-last: always;
      hyphenate-limit-last: always;
      -webkit-hyphenate-limit-zone: 8%;
      hyphenate-limit-zone: 8%;`
  return `<style>
    .epub-original-styles {${shouldJustifyText ? hyphenation : ''}
    }
  </style>`
}
