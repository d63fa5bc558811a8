/*
 * Frames the pages of a pager with a header that lies over them and a dark band at the bottom. The
 * header lets touches between its buttons through to the pages. The id of the shown page goes down
 * by context, where each PagerPage compares it with its own. While a document is being read, the
 * whole frame is made inert and hidden from assistive technology, and its hold on the system's
 * buttons ends.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { LinearGradient } from 'expo-linear-gradient'
import { type ReactNode, useCallback, useRef } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { ShownPage } from '#/digest/pager/PagerPage'
import { MIN_INSET } from '#/digest/pager/pageGeometry'
import { Spacing } from '#/foundations/layout/spacing'
import { DisplayTheme } from '#/foundations/screenEnums'
import { setNavigationBarButtons } from '#/platform/navigationBar'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { ChevronDownIcon, ChevronUpIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { HeaderThemedText } from '#/ui/text/ThemedText'
import { DARK_THEME, type Theme } from '#/ui/themes/themes'
import { useTheme, useThemeType } from '#/ui/theming'
import { useInert } from '#/ui/window/useInert'

interface PagerFrameProps {
  title: string
  counter?: string
  /**
   * Has to equal the id of one PagerPage among the children. Left out, it matches none, and every
   * PagerPage counts as not shown.
   */
  shownPage?: string
  /** A document's card has the colours of the theme; all other pages are black. */
  isOverDocument?: boolean
  /** An arrow without its action is disabled. */
  onPrevious?: () => void
  onNext?: () => void
  children: ReactNode
}

/** The black screen of a pager, with the header over its pages. */
export function PagerFrame({
  title,
  counter,
  shownPage,
  isOverDocument,
  onPrevious,
  onNext,
  children,
}: PagerFrameProps) {
  const navigation = useNavigation()
  // The header starts 12 above the larger of this inset and MIN_INSET: at 8 without an inset, at
  // 35 with one of 47.
  const { top } = useSafeAreaInsets()
  const cardTheme = useTheme()
  const theme = isOverDocument ? cardTheme : DARK_THEME
  const screen = useRef<View>(null)
  const isReading = useCurrentlyReadingDocumentId() !== null
  useInert(screen, isReading)
  useLightSystemButtons(!isReading)

  // On the web the snapping code searches for these attributes: the main role marks the area in
  // which it hears the wheel, header included, and aria-hidden keeps it from taking the focus or
  // the keys that are pressed while nothing has the focus.
  return (
    <View ref={screen} role="main" style={styles.screen} aria-hidden={isReading}>
      <View
        style={[styles.header, { top: Math.max(top, MIN_INSET) - 12 }]}
        pointerEvents="box-none"
      >
        <TouchableOpacity role="button" style={styles.exit} onPress={() => navigation.goBack()}>
          <HeaderThemedText size={15} style={{ color: theme.text }}>
            Exit
          </HeaderThemedText>
        </TouchableOpacity>
        <HeaderThemedText
          role="heading"
          size={15}
          numberOfLines={1}
          style={[styles.title, { color: theme.text }]}
        >
          {title}
          {counter ? (
            <HeaderThemedText
              style={{ color: theme.secondaryText }}
            >{`  ${counter}`}</HeaderThemedText>
          ) : null}
        </HeaderThemedText>
        <Arrow label="Previous page" icon={ChevronUpIcon} theme={theme} onPress={onPrevious} />
        <Arrow label="Next page" icon={ChevronDownIcon} theme={theme} onPress={onNext} />
      </View>
      <ShownPage value={shownPage}>{children}</ShownPage>
      <LinearGradient colors={['rgba(0,0,0,0)', 'rgba(0,0,0,0.82)']} style={styles.band} />
    </View>
  )
}

/**
 * A missing onPress both disables the button and picks the disabled colour, so the caller needs no
 * separate flag at the first or last page.
 */
function Arrow({
  label,
  icon,
  theme,
  onPress,
}: {
  label: string
  icon: Drawing
  theme: Theme
  onPress?: () => void
}) {
  return (
    <TouchableOpacity
      role="button"
      aria-label={label}
      disabled={!onPress}
      onPress={onPress}
      style={styles.arrow}
    >
      <SvgIcon svg={icon} color={onPress ? theme.secondaryText : theme.textDisabled} />
    </TouchableOpacity>
  )
}

/**
 * Follows the focus of the screen and not only its mounting, as a screen can stay mounted below
 * another. The callback has to be memoised, or the effect would be undone and run again at each
 * render.
 */
function useLightSystemButtons(isShown: boolean): void {
  const themeType = useThemeType()
  useFocusEffect(
    useCallback(() => {
      // When this turns false, the cleanup of the run before has already given the buttons back,
      // so there is nothing left to do.
      if (isShown) {
        setNavigationBarButtons('light')
        // Runs on losing focus, on unmounting and before each new run. It goes back to what the
        // theme needs: dark buttons for the default theme, light ones for the others.
        return () => setNavigationBarButtons(themeType === DisplayTheme.Default ? 'dark' : 'light')
      }
    }, [isShown, themeType]),
  )
}

/**
 * Two arrows come to 80, and so does the exit button; a third arrow would need that factor changed
 * too.
 */
const ARROW_WIDTH = 40

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'black', userSelect: 'none' },
  header: {
    position: 'absolute',
    zIndex: 1,
    left: 0,
    right: 0,
    height: 48,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: Spacing.baseHorizontalMargin,
  },
  // As wide as the arrows, so that the title stands in the middle.
  exit: { width: 2 * ARROW_WIDTH, height: '100%', paddingLeft: 8, justifyContent: 'center' },
  title: { flex: 1, textAlign: 'center', fontWeight: '500', pointerEvents: 'none' },
  arrow: { width: ARROW_WIDTH, height: '100%', alignItems: 'center', justifyContent: 'center' },
  band: { position: 'absolute', left: 0, right: 0, bottom: 0, height: 50, pointerEvents: 'none' },
})
