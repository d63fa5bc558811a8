/*
 * Draws one pick as a card with its pictures, title, author, reading time, summary and a button to
 * save it. The card holds no state about saving: a press hands the address to the parent, and the
 * outcome comes back as isAlreadyAdded. Missing pictures, publication, author or reading time
 * leave out their part, while a missing summary still gives a web view, with empty content.
 */
import { memo } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { AutoHeightWebView } from '#/digest/discovery/AutoHeightWebView'
import {
  getFormattedDurationFromTime,
  type MarlowickDocument,
  marlowickCategoriesToDisplayNames,
} from '#/digest/discovery/marlowickDocument'
import { Spacing } from '#/foundations/layout/spacing'
import { AddIcon, SavedIcon } from '#/ui/icons/icons'
import { Picture } from '#/ui/Picture'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

interface MarlowickItemProps {
  item: MarlowickDocument
  isAlreadyAdded: boolean
  /**
   * Whatever this returns is ignored here, a promise included; the card changes only through
   * isAlreadyAdded.
   */
  addItemToOmbrel: (url: string) => void
}

/**
 * Without memo, saving one pick or adding a page would draw all mounted cards again, each with its
 * web view. Items keep their object when pages are appended, so the shallow comparison of props
 * holds for them.
 */
export const MarlowickItem = memo(function MarlowickItem({
  item,
  isAlreadyAdded,
  addItemToOmbrel,
}: MarlowickItemProps) {
  const styles = useStyleWithTheme(makeStyles)
  const { buttonAccentSubtleColor } = useTheme()
  // A missing time becomes an empty text, which the filter in the metadata line drops together
  // with its bullet. A time of "0:12:00" reads "12 mins" after the author.
  const duration = getFormattedDurationFromTime(item.reading_time ?? '')
  // The category comes from the service and may not be in the table. VIDEO_OF_THE_WEEK gives "Add
  // video to Ombrel", an unknown one "Add document to Ombrel".
  const kind = marlowickCategoriesToDisplayNames[item.category] ?? 'document'
  return (
    <View role="article" aria-label={item.title} style={styles.item}>
      {item.cover_image ? <Picture uri={item.cover_image} style={styles.cover} /> : null}
      {item.publication ? (
        <View style={styles.publication}>
          {item.publication_icon ? (
            <Picture uri={item.publication_icon} style={styles.icon} />
          ) : null}
          <ThemedText secondary size={10} style={styles.publicationName}>
            {item.publication}
          </ThemedText>
        </View>
      ) : null}
      <ThemedText size={20} style={styles.title}>
        {item.title}
      </ThemedText>
      <ThemedText secondary size={14} style={styles.metadata}>
        {[item.author, duration].filter(Boolean).join(' • ')}
      </ThemedText>
      <AutoHeightWebView targetUrl={item.target_url} htmlContent={item.content ?? ''} />
      <View style={isAlreadyAdded && styles.saved}>
        <TouchableOpacity
          role="button"
          disabled={isAlreadyAdded}
          style={styles.save}
          onPress={() => addItemToOmbrel(item.target_url)}
        >
          <SvgIcon svg={isAlreadyAdded ? SavedIcon : AddIcon} color={buttonAccentSubtleColor} />
          <ThemedText size={15} style={styles.saveText}>
            {isAlreadyAdded ? 'Saved' : `Add ${kind} to Ombrel`}
          </ThemedText>
        </TouchableOpacity>
      </View>
    </View>
  )
})

/**
 * A function and not a constant, since the cover's background and the button's colours come from
 * the theme. The button's radius of 22 is half its height of 44, which makes its ends round;
 * change both together.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    item: { padding: Spacing.baseHorizontalMargin },
    cover: {
      width: '100%',
      height: 200,
      marginBottom: 24,
      borderRadius: 4,
      backgroundColor: theme.backgroundTertiary,
    },
    publication: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 8 },
    icon: { width: 16, height: 16, borderRadius: 2 },
    publicationName: { flex: 1, fontWeight: '500', letterSpacing: 1, textTransform: 'uppercase' },
    title: { fontWeight: '600' },
    metadata: { marginTop: 4, marginBottom: 16 },
    save: {
      height: 44,
      marginTop: 8,
      borderRadius: 22,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      backgroundColor: theme.buttonAccentSubtleBackground,
    },
    saved: { opacity: 0.5 },
    saveText: { fontWeight: '500', color: theme.buttonAccentSubtleColor },
  })
