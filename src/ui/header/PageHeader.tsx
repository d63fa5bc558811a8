/*
 * Draws a header bar whose small title fades in once the list has scrolled far enough.
 * `listScrollValue` acts in two ways. A listener turns it into the state `isTitleShown`, which
 * changes only when the title comes or goes and then starts a timed fade. The backgrounds and the
 * border are interpolated from the value directly, without passing through state.
 */
import { useNavigation } from '@react-navigation/native'
import { memo, type ReactNode, useCallback, useEffect, useMemo, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { BackButton } from '#/ui/header/BackButton'
import { DocumentCountText } from '#/ui/header/DocumentCountText'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { useAnimatedValueListener } from '#/ui/motion/useAnimatedValueListener'
import { useClampedValue } from '#/ui/motion/useClampedValue'
import type { Drawing } from '#/ui/SvgIcon'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

export interface PageTitleProps {
  /**
   * The vertical offset of the list below, written by its scroll event. The sub-header's text sizes
   * follow it too, so the event can't use the native driver.
   */
  listScrollValue: Animated.Value
  title: string
  /** When given, only `routeName` is written. */
  titleIcon?: Drawing | null
  routeName?: string
  /**
   * Without this, `documentListLength` has no effect.
   */
  showDocumentCounts?: boolean
  documentListLength?: number | null
}

export interface PageHeaderProps extends PageTitleProps {
  alwaysShowHeaderTitle?: boolean
  /** How far the large title scrolls until it is gone. */
  maxScroll?: number
  /** #RRGGBB */
  backgroundColor?: string
  /**
   * Takes precedence over `leftButton`. The next two props are used only together with it.
   */
  canGoBack?: boolean
  previousViewName?: string
  isLeftAction?: boolean
  /** Stands where the back button would be. */
  leftButton?: ReactNode
  /** The buttons at the right. */
  children?: ReactNode
}

/**
 * The parts are joined without a space, so `routeName` has to bring its own: "Feed" and " / New"
 * give "Feed / New".
 */
export const getPageTitle = ({
  title,
  titleIcon,
  routeName = '',
}: Pick<PageTitleProps, 'title' | 'titleIcon' | 'routeName'>) =>
  `${titleIcon ? '' : title}${routeName}`

/** Whether the small title shows; on the threshold itself nothing changes. */
export function isTitleShownAt(scroll: number, maxScroll: number, isShown: boolean): boolean {
  // With a `maxScroll` of 50 this is 38: at 39 the title shows, at 37 it is hidden, and at 38 it
  // stays as it was.
  const threshold = maxScroll - 12
  if (scroll > threshold) {
    return true
  }
  // The test for 0 matters when `maxScroll` is 12 and the threshold is 0 too: a list back at its
  // top then hides the title instead of keeping it.
  return scroll < threshold || scroll === 0 ? false : isShown
}

/** The bar above a list: what follows the scrolling does so without a redraw. */
export const PageHeader = memo(function PageHeader({
  listScrollValue,
  title,
  titleIcon,
  routeName,
  showDocumentCounts = false,
  documentListLength = null,
  alwaysShowHeaderTitle = false,
  maxScroll = 50,
  backgroundColor,
  canGoBack = false,
  previousViewName,
  isLeftAction = false,
  leftButton,
  children,
}: PageHeaderProps) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  const navigation = useNavigation<{ pop(): void }>()
  const [isTitleShown, setIsTitleShown] = useState(alwaysShowHeaderTitle)
  // Memoised so that a redraw doesn't replace the value in the middle of a fade. It starts at 0
  // even if the title is always shown, which therefore fades in on mounting.
  const titleOpacity = useMemo(() => new Animated.Value(0), [])

  useAnimatedValueListener(
    listScrollValue,
    useCallback(
      ({ value }) => {
        if (!alwaysShowHeaderTitle) {
          // The updater is given the current state, so the callback doesn't depend on
          // `isTitleShown` and stays the same function when the title comes or goes.
          setIsTitleShown((isShown) => isTitleShownAt(value, maxScroll, isShown))
        }
      },
      [alwaysShowHeaderTitle, maxScroll],
    ),
  )
  // Covers a header that is switched to a fixed title later on. Switching back doesn't hide the
  // title by itself; that is left to the listener.
  useEffect(() => {
    if (alwaysShowHeaderTitle) {
      setIsTitleShown(true)
    }
  }, [alwaysShowHeaderTitle])
  useEffect(() => {
    const toValue = isTitleShown ? 1 : 0
    qvAnimatedTiming(titleOpacity, { toValue, duration: 250, useNativeDriver }).start()
  }, [isTitleShown, titleOpacity])

  // The range goes below 0 because a list pulled down past its top has a negative offset, which
  // `clearWhilePulled` follows.
  const scrollNearTop = useClampedValue(listScrollValue, -maxScroll, maxScroll)
  // Memoised because each `interpolate` creates a new animated node, which would otherwise happen
  // on every redraw.
  const scrollStyles = useMemo(() => {
    const opaque = backgroundColor ?? theme.backgroundPrimary
    // Adding `00` makes the same colour fully transparent, so only the opacity changes on the way:
    // "#FFFFFF00" to "#FFFFFF". The theme's background has to be #RRGGBB for this too, as a colour
    // name would give an invalid string.
    const between = (from: number, to: number) => ({
      backgroundColor: scrollNearTop.interpolate({
        inputRange: [from, to],
        outputRange: [`${opaque}00`, opaque],
        extrapolate: 'clamp',
      }),
    })
    // At rest the outer header and the items are clear, at an offset of 10 half solid and from 20
    // on solid. The bar between them is solid from 0 up and, with a `maxScroll` of 50, half clear
    // when pulled to -25. The border is fully there at half of `maxScroll`.
    return {
      solidOnceScrolled: between(0, 20),
      clearWhilePulled: between(-maxScroll, 0),
      border: {
        opacity: scrollNearTop.interpolate({
          inputRange: [0, maxScroll / 2],
          outputRange: [0, 1],
          extrapolate: 'clamp',
        }),
      },
    }
  }, [backgroundColor, theme, scrollNearTop, maxScroll])

  return (
    <Animated.View style={[styles.header, scrollStyles.solidOnceScrolled]}>
      <Animated.View style={[styles.bar, scrollStyles.clearWhilePulled]}>
        <Animated.View style={[styles.items, scrollStyles.solidOnceScrolled]}>
          <View style={styles.side}>
            {canGoBack ? (
              <BackButton
                navigation={navigation}
                previousName={previousViewName}
                isAction={isLeftAction}
              />
            ) : (
              leftButton && <View style={styles.buttons}>{leftButton}</View>
            )}
          </View>
          <Animated.View style={[styles.middle, { opacity: titleOpacity }]}>
            <Animated.Text
              style={styles.title}
              numberOfLines={1}
              ellipsizeMode="tail"
              maxFontSizeMultiplier={MaxFontSizeMultiplier.XS}
            >
              {getPageTitle({ title, titleIcon, routeName })}
            </Animated.Text>
            {showDocumentCounts ? (
              <DocumentCountText
                documentListLength={documentListLength}
                style={styles.count}
                maxFontSizeMultiplier={MaxFontSizeMultiplier.XS}
              />
            ) : null}
          </Animated.View>
          <View style={styles.side}>
            <View style={[styles.buttons, styles.rightButtons]}>{children}</View>
          </View>
        </Animated.View>
      </Animated.View>
      <Animated.View style={[styles.border, scrollStyles.border]} />
    </Animated.View>
  )
})

/**
 * The sides have equal shares and the middle twice as much, so the title is centred whatever
 * buttons stand beside it. A long title shrinks to an ellipsis, while the count keeps its width
 * and stays readable.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    header: { width: '100%', zIndex: 10 },
    bar: { marginHorizontal: Spacing.baseHorizontalMargin },
    items: { height: 44, flexDirection: 'row', alignItems: 'center' },
    side: { flex: 1 },
    middle: {
      flex: 2,
      paddingHorizontal: 8,
      flexDirection: 'row',
      justifyContent: 'center',
      alignItems: 'center',
    },
    buttons: { height: 44, flexDirection: 'row', alignItems: 'center' },
    rightButtons: { justifyContent: 'flex-end' },
    title: {
      ...interfaceFont,
      color: theme.text,
      fontSize: 17,
      fontWeight: '600',
      textAlign: 'center',
      flexShrink: 1,
    },
    count: {
      color: theme.textTertiary,
      fontSize: 17,
      fontWeight: '400',
      textAlign: 'center',
      flexShrink: 0,
    },
    border: {
      width: '100%',
      height: 1,
      borderBottomWidth: 1,
      borderBottomColor: theme.borderTertiaryAlpha,
    },
  })
