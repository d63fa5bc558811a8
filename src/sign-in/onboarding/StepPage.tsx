/*
 * Lays out one onboarding page: a heading and the page's own content in a scroll view, with a
 * fixed row of buttons below. The page creates the entrance value and passes it in, so its picture
 * and the texts here are animated from the same value. In a low window the picture is dropped and
 * the heading moves up and widens, which leaves more room for the content.
 */
import type { ReactNode } from 'react'
import { Animated, ScrollView, StyleSheet, TouchableOpacity, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { earlyFade, lateFade, rise } from '#/sign-in/entrance'
import { ThemedTextXS } from '#/ui/text/ThemedText'
import { DARK_THEME } from '#/ui/themes/themes'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

interface StepPageProps {
  entrance: Animated.Value
  title: string
  /**
   * A string gets the shared subtitle style. Any other node is rendered as it is and has to bring
   * stepStyles.subtitle itself.
   */
  subtitle: ReactNode
  /** Lies behind the texts. */
  picture?: ReactNode
  /**
   * Centred in the space that the heading leaves free, and scrolled along with it.
   */
  children?: ReactNode
  buttonText: string
  onPress: () => void
  /**
   * Without it no Skip is shown, but its side of the row stays, which keeps the main button in the
   * middle.
   */
  onSkip?: () => void
}

/** What the pages of the onboarding have in common. */
export function StepPage({
  entrance,
  title,
  subtitle,
  picture,
  children,
  buttonText,
  onPress,
  onSkip,
}: StepPageProps) {
  // A window of exactly lowWindowHeight doesn't count as low.
  const isLow = useWindowHeight() < Spacing.lowWindowHeight
  // The picture comes before the scroll view because later siblings are drawn on top.
  return (
    <View style={styles.page}>
      {isLow ? null : picture}
      <ScrollView contentContainerStyle={styles.content}>
        <Animated.View
          style={[styles.heading, isLow && styles.high, earlyFade(entrance), rise(entrance)]}
        >
          <ThemedTextXS role="heading" style={[styles.title, isLow && styles.inOneLine]}>
            {title}
          </ThemedTextXS>
          {typeof subtitle === 'string' ? (
            <ThemedTextXS style={stepStyles.subtitle}>{subtitle}</ThemedTextXS>
          ) : (
            subtitle
          )}
        </Animated.View>
        <View style={styles.middle}>{children}</View>
      </ScrollView>
      <Animated.View style={[styles.bottom, lateFade(entrance)]}>
        <View style={styles.side} />
        <PillButton text={buttonText} onPress={onPress} />
        <View style={styles.side}>
          {onSkip ? (
            <TouchableOpacity role="button" onPress={onSkip} hitSlop={12}>
              <ThemedTextXS style={styles.skip}>Skip</ThemedTextXS>
            </TouchableOpacity>
          ) : null}
        </View>
      </Animated.View>
    </View>
  )
}

export const PillButton = ({ text, onPress }: { text: string; onPress: () => void }) => (
  <TouchableOpacity role="button" style={styles.pill} onPress={onPress}>
    <ThemedTextXS style={styles.pillText}>{text}</ThemedTextXS>
  </TouchableOpacity>
)

export const stepStyles = StyleSheet.create({
  subtitle: {
    color: DARK_THEME.neutral70,
    fontSize: 18,
    lineHeight: 25,
    maxWidth: 380,
    textAlign: 'center',
  },
})

/**
 * On wide windows the content stops at 500 and stays centred. The button row lies outside the
 * scroll view's padding and pads itself, so its limit is raised by both margins: with a margin of
 * 20, 540 less 40 leaves the same 500.
 */
const COLUMN = { width: '100%', maxWidth: 500, alignSelf: 'center' } as const

/**
 * The flexGrow of content and middle belong together: the first stretches short content to the
 * height of the page, the second gives the rest to the children. The two sides share the row
 * equally, so the button is centred whatever Skip measures.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  // What a low screen has no room for is scrolled to.
  content: { flexGrow: 1, paddingHorizontal: Spacing.baseHorizontalMargin },
  heading: { alignItems: 'center', gap: 16, marginTop: 56 },
  high: { marginTop: 16 },
  inOneLine: { maxWidth: '100%' },
  title: { color: 'white', fontSize: 34, fontWeight: '600', maxWidth: 350, textAlign: 'center' },
  middle: { ...COLUMN, flexGrow: 1, justifyContent: 'center' },
  bottom: {
    ...COLUMN,
    maxWidth: COLUMN.maxWidth + 2 * Spacing.baseHorizontalMargin,
    paddingHorizontal: Spacing.baseHorizontalMargin,
    flexDirection: 'row',
    alignItems: 'center',
  },
  side: { flex: 1, alignItems: 'flex-end' },
  skip: { color: 'white', fontSize: 15 },
  pill: {
    paddingHorizontal: 18,
    paddingVertical: 10,
    borderRadius: 24,
    backgroundColor: DARK_THEME.bgInteractive,
  },
  pillText: { color: DARK_THEME.black, fontSize: 15, fontWeight: '600' },
})
