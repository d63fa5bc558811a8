/*
 * Works out how the open document is to look, from the reader's settings, the window, the theme
 * and the document itself. The result is one flat record that keeps its identity while its
 * contents are equal, which lets it serve as an effect input. A separate hook writes to the state:
 * it turns on a book's own styles as long as no choice is stored.
 */
import { useEffect } from 'react'
import { Platform, useWindowDimensions } from 'react-native'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { setAreEpubOriginalStylesEnabled } from '#/documents/reading/viewFlags'
import { Category, TextDirection } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { useDeepEqualMemo } from '#/foundations/hooks'
import { getHorizontalMargin } from '#/foundations/layout/getHorizontalMargin'
import { FontSizeNumberMobile, LineHeightNumberMobile } from '#/foundations/layout/typography'
import { DisplayTheme, TshirtSize } from '#/foundations/screenEnums'
import { isTablet } from '#/platform/isTablet'
import { getYoutubeIdFromUrl } from '#/reading/video/youtubeUrl'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import { useAreEpubOriginalStylesEnabled, useIsEmailOriginalView } from '#/store/documentHooks'
import { useIsHighContrastMode } from '#/store/settings/displayModes'
import { globalState } from '#/store/state/globalState'
import type { Theme } from '#/ui/themes/themes'
import { useTheme, useThemeType } from '#/ui/theming'

/** Space for the bar above the text, in pixels. */
const MARGIN_TOP = 82

/** In font sizes, as in the page's `text.css`. */
const WIDEST_TEXT = 36

/** Not every scale has every step. */
const getSize = (scale: Partial<Record<TshirtSize, number>>, size: TshirtSize): number =>
  scale[size] ?? scale[TshirtSize.XS]!

/** A mail in its own design is made for a light page. */
export function usePageTheme(doc: Document | null): Theme {
  const isOriginalEmail = useIsEmailOriginalView(doc?.id)
  const isDark = useThemeType() === DisplayTheme.Dark
  // Only an original mail in a dark app passes true; in a light app the theme is already the right
  // one.
  return useTheme(isOriginalEmail && isDark)
}

/** A book opens as it was designed, until the reader decides otherwise. */
export function useOriginalBookStylesAtFirst(doc: Document | null): void {
  const epub = doc?.category === Category.EPUB ? doc.source_specific_data?.epub : undefined
  // Undefined and false differ here: false is a stored choice and is left alone, undefined means
  // that none was made.
  const isUndecided = epub !== undefined && epub.originalStylesEnabled === undefined
  const docId = doc?.id
  useEffect(() => {
    if (docId && isUndecided) {
      // Writing true ends the undecided state, so the effect doesn't write a second time for the
      // same book. The null marks the change as one that the reader didn't make.
      void setAreEpubOriginalStylesEnabled(docId, true, { userInteraction: null })
    }
  }, [docId, isUndecided])
}

/** How the open document is to look: the reader's settings and the document's own. */
export function useWebviewStyles(doc: Document | null): WebviewStyleProps {
  const settings = globalState(({ client }) => client.ombrelSettings.mobile)
  // Changes when the device is turned or the window resized, and with it the margin and the device
  // sizes below.
  const { width, height } = useWindowDimensions()
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  const isEmailOriginalView = useIsEmailOriginalView(doc?.id)
  const hasOriginalStyles = useAreEpubOriginalStylesEnabled(doc)
  // Other categories give false whatever is stored, and so does a book without a stored choice
  // yet.
  const areEpubOriginalStylesEnabled = doc?.category === Category.EPUB && hasOriginalStyles === true
  const isYoutubeVideo = getYoutubeIdFromUrl(doc?.url ?? '') !== null
  const isHighContrast = useIsHighContrastMode()
  const theme = usePageTheme(doc)
  // The font size and line height are names of steps, not numbers. `getSize` looks them up and
  // falls back to the XS step where a scale lacks one.
  const { fontSize, lineHeight, pageWidth, font, justifyText, direction } = settings

  // A new record is built on every render, but the old object is returned while the contents are
  // equal. Without this, each render would count as a change of styles and be sent to the page.
  // The widest text grows with the font: a size of 20 gives 20 * 36 = 720.
  return useDeepEqualMemo({
    areEpubOriginalStylesEnabled,
    fontSize: getSize(FontSizeNumberMobile, fontSize),
    lineHeight: getSize(LineHeightNumberMobile, lineHeight),
    horizontalMargin: getHorizontalMargin(pageWidth, width, {
      widestText: getSize(FontSizeNumberMobile, fontSize) * WIDEST_TEXT,
    }),
    isRtl: direction === TextDirection.RightToLeft,
    shouldJustifyText: justifyText,
    marginTop: MARGIN_TOP,
    isHighContrast,
    font,
    isEmailOriginalView,
    theme,
    isYoutubeVideo,
    isDigestView: false,
    isPDFDigestPreview: false,
    deviceHeight: height,
    deviceWidth: width,
    isPaginatedMode,
    platformOS: Platform.OS,
    isTablet,
  })
}
