import { Font } from '#/foundations/screenEnums'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import { LIGHT_THEME } from '#/ui/themes/themes'

/** How a page looks on a phone, unless a test says otherwise. */
export const testStyleProps: WebviewStyleProps = {
  deviceWidth: 412,
  deviceHeight: 860,
  isDigestView: false,
  isEmailOriginalView: false,
  isPaginatedMode: false,
  isPDFDigestPreview: false,
  isYoutubeVideo: false,
  font: Font.Georgia,
  areEpubOriginalStylesEnabled: false,
  marginTop: 82,
  isHighContrast: false,
  horizontalMargin: 0,
  fontSize: 20,
  lineHeight: 1.4,
  shouldJustifyText: false,
  isRtl: false,
  theme: LIGHT_THEME,
  isTablet: false,
  platformOS: 'android',
}
