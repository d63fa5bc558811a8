/*
 * Draws the large heading of a page as a row that scrolls with its list, with an optional document
 * count beside it. The list's scroll offset goes through a value held between -100 and 0, and two
 * interpolations turn that into the font sizes of title and count. The sizes change inside the
 * animated value, so pulling the list needs no state here. The wording comes from getPageTitle,
 * which PageHeader exports.
 */
import { useMemo } from 'react'
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { DocumentCountText } from '#/ui/header/DocumentCountText'
import { getPageTitle, type PageTitleProps } from '#/ui/header/PageHeader'
import { useClampedValue } from '#/ui/motion/useClampedValue'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { interfaceFont } from '#/ui/text/interfaceFont'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface PageSubHeaderProps extends PageTitleProps {
  /**
   * Goes on the inner row after its own styles, so it can override the height or margins there but
   * not the bottom border or the opacity.
   */
  style?: StyleProp<ViewStyle>
  /** Out of sight, but it keeps its place. */
  isHeaderHidden?: boolean
}

/** The large title that a list has as its first row. It grows while the list is pulled down. */
export function PageSubHeader({
  listScrollValue,
  title,
  titleIcon,
  routeName,
  showDocumentCounts = false,
  documentListLength = null,
  style,
  isHeaderHidden = false,
}: PageSubHeaderProps) {
  const styles = useStyleWithTheme(makeStyles)
  const pulledDistance = useClampedValue(listScrollValue, -100, 0)
  // Memoised so that a render keeps the same interpolations; they are made anew only when
  // pulledDistance is another object.
  const { titleSize, countSize } = useMemo(() => {
    // An inputRange has to ascend, so the pulled size comes first. For the title, -100 gives 30,
    // -50 gives 28 and 0 gives 26.
    const sizeBetween = (atRest: number, pulledDown: number) => ({
      fontSize: pulledDistance.interpolate({
        inputRange: [-100, 0],
        outputRange: [pulledDown, atRest],
        extrapolate: 'clamp',
      }),
    })
    return { titleSize: sizeBetween(26, 30), countSize: sizeBetween(19, 26) }
  }, [pulledDistance])
  return (
    <View style={[styles.subHeader, { opacity: isHeaderHidden ? 0 : 1 }]}>
      <View style={[styles.row, style]}>
        <View style={styles.texts}>
          <Animated.Text
            role="heading"
            style={[styles.title, titleSize]}
            numberOfLines={1}
            ellipsizeMode="tail"
            adjustsFontSizeToFit
            minimumFontScale={0.8}
            maxFontSizeMultiplier={MaxFontSizeMultiplier.BASE}
          >
            {getPageTitle({ title, titleIcon, routeName })}
          </Animated.Text>
          {showDocumentCounts ? (
            <DocumentCountText
              documentListLength={documentListLength}
              style={[styles.count, countSize]}
              maxFontSizeMultiplier={MaxFontSizeMultiplier.BASE}
            />
          ) : null}
        </View>
      </View>
    </View>
  )
}

/**
 * In a narrow row the title gives way and the count keeps its width. The title's line height of 32
 * stays above its largest size, 30.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    subHeader: { width: '100%', borderBottomWidth: 1, borderBottomColor: theme.bgCanvas },
    row: {
      height: 44,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'flex-start',
      marginHorizontal: Spacing.baseHorizontalMargin,
      zIndex: -1,
    },
    texts: { flexDirection: 'row', alignItems: 'baseline', flexShrink: 1 },
    title: {
      ...interfaceFont,
      color: theme.text,
      fontWeight: '600',
      lineHeight: 32,
      includeFontPadding: false,
      flexShrink: 1,
    },
    count: {
      color: theme.textTertiary,
      fontWeight: '400',
      lineHeight: 24,
      textAlignVertical: 'bottom',
      includeFontPadding: false,
      flexShrink: 0,
    },
  })
