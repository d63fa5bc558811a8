/*
 * Shows the picture of one theme and reports on it while its page is in view. The props are
 * gathered into a design, which `useCanvasPage` turns into a picture, a failure or the props for a
 * web view. The picture then goes into an image element, whose load event marks it as shown. The
 * active page passes both the drawn and the shown picture up; the carousel compares them to decide
 * when the neighbours may begin.
 */
import { memo, useEffect, useMemo, useState } from 'react'
import { View } from 'react-native'
import type { DrawingFailure, GlintcardHighlight } from '#/glintcards/canvas/messages'
import { useCanvasPage } from '#/glintcards/canvas/useCanvasPage'
import { GlintcardModalStyles as styles } from '#/glintcards/modal/styles'
import type { GlintcardThemeVariant } from '#/glintcards/themes/themeTypes'
import { WebView } from '#/platform/webView'
import type { GlintcardAspectRatio, GlintcardFont } from '#/store/settings/glintcardEnums'
import { Picture } from '#/ui/Picture'
import { Spinner } from '#/ui/progress/Spinner'
import { SheetThemedText } from '#/ui/text/ThemedText'

/**
 * The `Record` type makes the compiler ask for a message when a new kind of failure is added.
 */
const FAILURES: Record<DrawingFailure, string> = {
  noText: 'This highlight has no text to make a picture of',
  notDrawn: 'The picture could not be drawn',
}

interface HighlightCanvasProps {
  highlight: GlintcardHighlight
  theme: GlintcardThemeVariant
  aspectRatio: GlintcardAspectRatio
  darkMode: boolean
  currentFont: GlintcardFont
  width: number
  /** In view. */
  isActive: boolean
  /** One swipe from a page that shows its picture. */
  isNext: boolean
  setActiveImageBase64Value: (picture: string | undefined) => void
  onActiveImageShown: (picture: string | undefined) => void
}

/** One page of the carousel: a picture, and behind it the hidden web view that draws it. */
export const HighlightCanvas = memo(function HighlightCanvas({
  highlight,
  theme: variant,
  aspectRatio: ratio,
  darkMode: isDarkMode,
  currentFont: font,
  width,
  isActive,
  isNext,
  setActiveImageBase64Value,
  onActiveImageShown,
}: HighlightCanvasProps) {
  // Keeps one identity until one of the five parts changes, so that a render for another reason,
  // such as a new layout, doesn't look like a new design.
  const design = useMemo(
    () => ({ highlight, variant, ratio, isDarkMode, font }),
    [highlight, variant, ratio, isDarkMode, font],
  )
  const { picture, failure, webViewProps } = useCanvasPage(design, isActive || isNext)
  const [shownPicture, setShownPicture] = useState<string>()
  const [pageHeight, setPageHeight] = useState(0)
  // Both values start as undefined and would count as equal, hence the first test. When the
  // design's picture changes, this turns false until the new one has loaded.
  const isShown = picture !== undefined && picture === shownPicture

  // Pages out of view stay silent, or a neighbour that finishes late would replace the picture to
  // be shared. On a turn, the new active page reports its own state at once, even if that is
  // undefined.
  useEffect(() => {
    if (isActive) {
      setActiveImageBase64Value(picture)
      onActiveImageShown(shownPicture)
    }
  }, [isActive, picture, shownPicture, setActiveImageBase64Value, onActiveImageShown])

  // The page's height is 0 until the layout is known, and so is the picture's. The ratio is width
  // by height: with a width of 440 and a ratio of 1, the limit is 418, so a page 400 high gives
  // 400 by 400, and one 500 high gives 418 by 418.
  const height = Math.min(pageHeight, (width * 0.95) / ratio)
  const size = { height, width: height * ratio }
  return (
    <View
      style={[styles.page, { width }]}
      onLayout={({ nativeEvent }) => setPageHeight(nativeEvent.layout.height)}
    >
      {webViewProps ? (
        <View aria-hidden style={styles.hiddenPage}>
          <WebView {...webViewProps} style={styles.fill} keepsTextSize />
        </View>
      ) : null}
      {failure ? (
        <SheetThemedText secondary size={15} style={styles.failure}>
          {FAILURES[failure]}
        </SheetThemedText>
      ) : isShown || !isActive ? null : (
        <Spinner size={32} style={styles.layer} />
      )}
      {picture ? (
        <Picture uri={picture} style={size} onLoad={() => setShownPicture(picture)} />
      ) : null}
      {isShown ? <View style={[styles.layer, styles.frame, size]} /> : null}
    </View>
  )
})
