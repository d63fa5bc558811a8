/*
 * Draws the saved views as rows, in the order given, under a heading with the buttons to add and
 * sort them. Order and counts come from the parent; nothing is counted or sorted here. The rows
 * are memoized and share one press handler, so that a count that arrives renders only the rows it
 * concerns.
 */
import { useNavigation } from '@react-navigation/native'
import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import { getFilterViewAbbreviationNameOrEmoji } from '#/filters-compiler/viewConstants'
import type { FilteredView } from '#/foundations/stateTypes'
import { getFirstEmojiFromString } from '#/foundations/text/emoji'
import type { ViewCounts } from '#/library/search/useViewCounts'
import { removeEmojiFromString } from '#/lists/row/removeEmojiFromString'
import { openFilteredView } from '#/lists/tabs/openFilteredView'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { AddViewButton, SortViewsMenuButton } from '#/ui/header/headerButtons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import { ThemedText, ThemedTextXS } from '#/ui/text/ThemedText'

/**
 * The two props are picked from ViewCounts, so they follow the counting hook when its types
 * change.
 */
interface FilteredViewsListProps extends Pick<ViewCounts, 'viewsCountMap' | 'viewBeingCounted'> {
  views: FilteredView[]
}

/** The saved views with the number of documents in each. */
export function FilteredViewsList({
  views,
  viewsCountMap,
  viewBeingCounted,
}: FilteredViewsListProps) {
  const navigation = useNavigation()
  const documentLocations = useDocumentLocations()
  // One handler serves all rows and is told the view. A new function for each row would differ on
  // each render and defeat the memo of ViewListItem.
  const open = useCallback(
    (view: FilteredView) =>
      openFilteredView({
        type: 'search',
        documentLocations,
        navigation,
        previousViewName: 'Search',
        view,
      }),
    [documentLocations, navigation],
  )
  // A known count wins, even 0, as `??` passes over only null and undefined. Next comes the dash,
  // for the view being counted, which is compared by identity and so has to be the same object as
  // in `views`. The rest get no count: with { a: 3 } known and b in progress, the rows a, b and c
  // show 3, a dash and nothing.
  return (
    <View>
      <View style={styles.header}>
        <ThemedText role="heading" size={17} style={styles.title}>
          Filtered views
        </ThemedText>
        <AddViewButton />
        <SortViewsMenuButton />
      </View>
      {views.map((view, index) => (
        <ViewListItem
          key={view.id}
          view={view}
          count={viewsCountMap[view.id] ?? (view === viewBeingCounted ? '-' : undefined)}
          isFirst={index === 0}
          isLast={index === views.length - 1}
          onPress={open}
        />
      ))}
    </View>
  )
}

interface ViewListItemProps {
  view: FilteredView
  /** A dash while it is being counted. */
  count: number | '-' | undefined
  isFirst: boolean
  isLast: boolean
  onPress: (view: FilteredView) => void
}

/**
 * Props are compared shallowly, so each of them has to keep its identity between renders for the
 * memo to help.
 */
const ViewListItem = memo(function ViewListItem({
  view,
  count,
  isFirst,
  isLast,
  onPress,
}: ViewListItemProps) {
  // Only the first emoji is taken out of the name; the badge at the left is made from the full
  // name.
  const emojiToRemove = getFirstEmojiFromString(view.name)
  return (
    <ListItemWithIcon
      name={removeEmojiFromString({ input: view.name, shouldRemoveAll: false, emojiToRemove })}
      isFirst={isFirst}
      isLast={isLast}
      leftElement={
        <ThemedTextXS secondary size={17} style={styles.badge}>
          {getFilterViewAbbreviationNameOrEmoji(view.name)}
        </ThemedTextXS>
      }
      badgeContent={count?.toString()}
      onPress={() => onPress(view)}
    />
  )
})

/**
 * The minimum width lets the names start at the same place beside badges of different widths.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', marginBottom: 12 },
  title: { fontWeight: '600' },
  badge: { minWidth: 30 },
})
