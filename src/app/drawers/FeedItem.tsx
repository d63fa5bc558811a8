/*
 * Draws one feed as a row with its picture, name and badge, and opens the feed's documents when
 * pressed. The feed's id becomes a filter query, and that same query goes into the view behind the
 * badge and into the list that opens, so both speak of the same documents. Position, indent and
 * the wish for a count come from the caller, which lets folders and the full list share this row.
 */
import { useMemo } from 'react'
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type DrawerNavigation, leaveDrawerFor } from '#/app/drawers/drawerNavigation'
import { useViewBadgeContent } from '#/documents/highlights/highlightHooks'
import { addDefaultPropertiesToFilteredView } from '#/documents/persistentStateMutators'
import { getFeedTrueAndFeedItemQueryFromFeedId } from '#/filters-compiler/viewConstants'
import { SplitByKey } from '#/foundations/documents/documentEnums'
import type { RssFeed } from '#/foundations/stateTypes'
import { getFeedDisplayName } from '#/library/feeds/feedNames'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { FeedIcon } from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import { inTab } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

/**
 * The store keeps feeds in a record under their ids. As a list they carry that id along, for keys,
 * queries and the match with a folder's children.
 */
export type ListedFeed = RssFeed & { id: string }

interface FeedItemProps {
  item: ListedFeed
  isFirst: boolean
  isLast: boolean
  navigation: DrawerNavigation
  itemStyles?: StyleProp<ViewStyle>
  /** A live count of what is unseen. */
  showCountBadge?: boolean
}

export function FeedItem({
  item,
  isFirst,
  isLast,
  navigation,
  itemStyles,
  showCountBadge = false,
}: FeedItemProps) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  const { id, name, url, image_url: imageUrl } = item
  const filterQuery = getFeedTrueAndFeedItemQueryFromFeedId(id)
  // Keeps the view the same object between renders until one of its inputs changes. The query is
  // built anew each time, but strings compare by value, so an equal one does not renew the view.
  const view = useMemo(
    () =>
      addDefaultPropertiesToFilteredView({
        view: { name, query: filterQuery, splitBy: SplitByKey.Seen, showCountBadge },
      }),
    [name, filterQuery, showCountBadge],
  )
  // A hook may not be called conditionally, so the wish for a count travels inside the view
  // instead of deciding whether this call is made.
  const badge = useViewBadgeContent({ view })

  const open = () =>
    leaveDrawerFor(navigation).navigate(
      ...inTab('Feed', 'FeedFilteredViewDocumentList', {
        screen: FilteredViewScreen.SplitBySeenStatusUnseen,
        filterQuery,
        queryName: name,
        canGoBack: false,
      }),
    )

  return (
    <ListItemWithIcon
      isFirst={isFirst}
      isLast={isLast}
      name={getFeedDisplayName({ name, url })}
      itemStyles={itemStyles}
      badgeContent={badge}
      onPress={open}
      leftElement={
        <View style={styles.picture}>
          {imageUrl ? (
            <Image source={{ uri: imageUrl }} style={styles.image} resizeMode="cover" />
          ) : (
            <SvgIcon svg={FeedIcon} width={22} height={22} color={theme.iconSecondary} />
          )}
        </View>
      }
    />
  )
}

/**
 * The border lies within the 24 by 24 frame, which leaves 22 by 22 inside, just the size of the
 * fallback icon. Hiding the overflow cuts a picture to the rounded corners.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    picture: {
      width: 24,
      height: 24,
      borderRadius: 4,
      borderWidth: 1,
      borderColor: theme.borderSecondaryAlpha,
      overflow: 'hidden',
    },
    image: { width: '100%', height: '100%' },
  })
