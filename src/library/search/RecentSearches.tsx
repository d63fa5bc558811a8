/*
 * Lists earlier searches, each of which can be chosen again or deleted, or shows a hint when there
 * are none. It keeps no state of its own: a deletion goes to the store, and the shorter list comes
 * back through the props.
 */
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { deleteSearchField } from '#/store/lists/recentSearches'
import { IconButton } from '#/ui/IconButton'
import { CloseIcon, HistoryIcon } from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

interface RecentSearchesProps {
  /** The newest first. */
  searches: string[]
  /**
   * Gets the text of the row. The search screen passes its setter here, so a press has the same
   * effect as typing that text.
   */
  onPress: (search: string) => void
  /**
   * Applies to the list only; the hint for no searches has its own fixed height.
   */
  style?: StyleProp<ViewStyle>
}

export function RecentSearches({ searches, onPress, style }: RecentSearchesProps) {
  const theme = useTheme()
  if (searches.length === 0) {
    return (
      <View style={styles.empty}>
        <SvgIcon svg={HistoryIcon} color={theme.iconFaint} width={33} height={33} />
        <ThemedText secondary size={13} style={styles.emptyText}>
          Recent searches will appear here
        </ThemedText>
      </View>
    )
  }
  // With "handled", a tap on a row counts at once while the keyboard is up, instead of only
  // closing it. Nested scrolling is for Android, where this list lies inside the scrolling home
  // page. The texts serve as keys, so they have to be unique.
  return (
    <ScrollView
      style={style}
      keyboardShouldPersistTaps="handled"
      nestedScrollEnabled
      showsVerticalScrollIndicator={false}
    >
      <ThemedText role="heading" size={17} style={styles.heading}>
        Recent searches
      </ThemedText>
      {searches.map((search, index) => (
        <ListItemWithIcon
          key={search}
          name={search}
          isFirst={index === 0}
          isLast={index === searches.length - 1}
          leftElement={<SvgIcon svg={HistoryIcon} color={theme.iconSecondary} />}
          rightElement={
            <IconButton
              secondary
              aria-label={`Delete ${search}`}
              style={styles.delete}
              onPress={() => deleteSearchField(search, { userInteraction: 'tap' })}
            >
              <SvgIcon svg={CloseIcon} width={18} height={18} />
            </IconButton>
          }
          onPress={() => onPress(search)}
        />
      ))}
    </ScrollView>
  )
}

/**
 * The padding of the delete button widens the area to press; the margin of -10 takes the same
 * amount back at the right, so the icon isn't pushed inwards.
 */
const styles = StyleSheet.create({
  empty: { height: 200, alignItems: 'center', justifyContent: 'center', gap: 8 },
  emptyText: { width: 140, textAlign: 'center' },
  heading: { fontWeight: '600', marginBottom: 12 },
  delete: { paddingVertical: 10, paddingHorizontal: 10, marginRight: -10 },
})
