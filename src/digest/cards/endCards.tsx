/*
 * Holds the cards of a digest that stand for no document: the one at its end and the one shown
 * while it is built. Both put their content in the middle of a shared frame that is taller than
 * the height they are given.
 */
import { useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { END_CARD_EXTRA, ITEM_BOTTOM_MARGIN } from '#/digest/pager/pageGeometry'
import { MOBILE_FONTS_SERIF } from '#/foundations/layout/typography'
import { Font } from '#/foundations/screenEnums'
import { Spinner } from '#/ui/progress/Spinner'
import { ThemedText } from '#/ui/text/ThemedText'
import { DARK_THEME, LIGHT_THEME } from '#/ui/themes/themes'

/**
 * Its button goes back to the screen before, so the card has to be drawn inside a navigator.
 */
export function LastItem({ height }: { height: number }) {
  const navigation = useNavigation()
  return (
    <TallCard height={height}>
      <ThemedText style={styles.title}>All caught up</ThemedText>
      <ThemedText style={styles.subtitle}>You got everything sorted</ThemedText>
      <TouchableOpacity role="button" style={styles.done} onPress={() => navigation.goBack()}>
        <ThemedText style={styles.doneText}>Done</ThemedText>
      </TouchableOpacity>
    </TallCard>
  )
}

/** The feed ends as the daily digest does. */
export const ListEndTikTokCard = LastItem

export function LoadingCard({ height }: { height: number }) {
  return (
    <TallCard height={height}>
      <Spinner size={80} />
      <ThemedText style={[styles.title, styles.loadingText]}>Building your Daily Digest</ThemedText>
    </TallCard>
  )
}

/**
 * Adds the extra height itself, so callers pass the plain page height. The bottom margin is the
 * same as that of a document's card.
 */
function TallCard({ height, children }: { height: number; children: ReactNode }) {
  return <View style={[styles.card, { height: height + END_CARD_EXTRA }]}>{children}</View>
}

/**
 * The colours are fixed and don't follow the theme in use: light text straight on whatever lies
 * behind, as the frame has no background, and dark text on the white button. Changing one of a
 * pair alone could make its text unreadable.
 */
const styles = StyleSheet.create({
  card: { marginBottom: ITEM_BOTTOM_MARGIN, alignItems: 'center', justifyContent: 'center' },
  title: {
    fontFamily: MOBILE_FONTS_SERIF.shared[Font.SourceSerif],
    fontSize: 36,
    lineHeight: 41.8,
    fontWeight: '600',
    textAlign: 'center',
    color: DARK_THEME.text,
  },
  subtitle: {
    marginTop: 8,
    marginBottom: 34,
    fontSize: 22,
    lineHeight: 25,
    textAlign: 'center',
    color: DARK_THEME.secondaryText,
  },
  done: {
    height: 48,
    minWidth: 150,
    borderRadius: 28,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'white',
  },
  doneText: { fontSize: 16, fontWeight: '500', color: LIGHT_THEME.text },
  loadingText: { marginTop: 30, maxWidth: 300 },
})
