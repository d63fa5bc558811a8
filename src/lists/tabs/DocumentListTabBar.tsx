/*
 * Draws the bar with the tabs of a group of document lists, flanked by buttons for feeds and, if
 * wanted, followed by the bar for the document being read. The navigator supplies the routes; the
 * rules for tabs and buttons decide from the current route, the split and the account's locations
 * what appears. A press is announced to the navigator first, which may veto the change of tab.
 * Visibility comes from a hook that is fed with the scroll direction and also reacts to presses
 * and focus.
 */
import type { BottomTabBarProps } from '@react-navigation/bottom-tabs'
import { type RouteProp, useRoute } from '@react-navigation/native'
import { useMemo } from 'react'
import { Animated, StyleSheet, TouchableOpacity, View } from 'react-native'
import { getTokens } from '#/filters-compiler/parser'
import { Haptics } from '#/foundations/haptics'
import {
  CurrentlyReadingDocumentBar,
  useShouldRenderCurrentlyReadingBar,
} from '#/lists/CurrentlyReadingDocumentBar'
import {
  DeleteSeenFeedButton,
  FeedDigestButton,
  MarkFeedAsSeenButton,
} from '#/lists/feedListButtons'
import { useFeedIdFromTokens, useKeyAndValueToSplitBy } from '#/lists/listQuery'
import { getFeedButtons, isRouteOffered } from '#/lists/tabs/tabBarRules'
import { useBarVisibility } from '#/lists/tabs/useBarVisibility'
import { useDocumentLocations, useSavedFilteredViewById } from '#/store/lists/libraryHooks'
import { openEditQuerySubMenu, openEditUnsavedQuerySubmenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { BlurView } from '#/ui/BlurView'
import type { DocumentListRouteParams } from '#/ui/routes'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useMobileLoggedInRootContainerNavBarHeight } from '#/ui/window/useMobileLoggedInRootContainerNavBarHeight'

interface DocumentListTabBarProps extends BottomTabBarProps {
  isFeedView: boolean
  filteredViewId?: string
  scrollingDown: boolean
  /**
   * Overrides the check for the reading bar: when true, that bar stays away even if it would
   * otherwise be drawn.
   */
  hideCurrentlyReadingBar?: boolean
}

/** Floats over the foot of the lists of a group, and gives way while a list is scrolled down. */
export function DocumentListTabBar({
  state,
  descriptors,
  navigation,
  isFeedView,
  filteredViewId,
  scrollingDown,
  hideCurrentlyReadingBar = false,
}: DocumentListTabBarProps) {
  const styles = useStyleWithTheme(TabBarStyles)
  const navBarHeight = useMobileLoggedInRootContainerNavBarHeight()
  const documentLocations = useDocumentLocations()
  const savedView = useSavedFilteredViewById(filteredViewId)
  const currentRouteName = state.routes[state.index]!.name
  const { keyToSplitBy } = useKeyAndValueToSplitBy({ filteredViewId, currentRouteName })
  const { barStyle, show, showForFocus } = useBarVisibility(scrollingDown)

  // Of the route that holds the whole group.
  const { params } = useRoute<RouteProp<Record<string, DocumentListRouteParams>>>()
  // Without a filter query the tokens are an empty list. The memo keeps one array for as long as
  // the query stays the same.
  const filterQuery = params?.filterQuery
  const feedId = useFeedIdFromTokens(
    useMemo(() => (filterQuery ? getTokens(filterQuery) : []), [filterQuery]),
  )
  // While a document slides over the bar, or away from it, no list is on screen, and the buttons stay.
  const hasDocuments = globalState(({ listOnScreen }) => listOnScreen?.mangoQuery !== null)
  // Only a query that is exactly null takes the buttons away. With no list on screen the optional
  // chain gives undefined, which is not null, so they remain.
  const feedButtons = hasDocuments
    ? getFeedButtons({
        routeName: currentRouteName,
        keyToSplitBy,
        isFeedView,
        isOfFeeds: Boolean(feedId || savedView?.rssFolderId),
      })
    : undefined
  // The hook stands first on purpose: behind the flag, && could skip it in some renders, and hooks
  // must run in the same order each time.
  const hasCurrentlyReadingBar = useShouldRenderCurrentlyReadingBar() && !hideCurrentlyReadingBar

  // The navigator keeps routes that are not offered; they are only left out of the bar.
  const tabs = state.routes.filter(({ name }) =>
    isRouteOffered({ routeName: name, keyToSplitBy, isFeedView, documentLocations }),
  )
  // A custom tab bar has to emit tabPress itself, or screens that listen for it would hear
  // nothing.
  const press = (route: (typeof tabs)[number]) => {
    const { defaultPrevented } = navigation.emit({
      type: 'tabPress',
      target: route.key,
      canPreventDefault: true,
    })
    void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
    // A press on the current tab still emits the event but does not navigate; nor does a press
    // that a listener has prevented.
    if (route.name !== currentRouteName && !defaultPrevented) {
      navigation.navigate(route.name)
    }
    // Runs after every press, even one that did not change the tab.
    show()
  }

  // With box-none the gaps between the buttons let touches through to the list beneath. The bar
  // overlaps the navigation bar by one unit: at a height of 50 it sits at 49. In the middle, the
  // button for editing a query takes precedence over the tabs, and a single tab is not drawn. A
  // saved view without a split puts its own name on the tab. Both edges flex equally, so the
  // middle stays centred even if only one side has buttons.
  return (
    <Animated.View
      style={[styles.bar, barStyle, { bottom: navBarHeight - 1 }]}
      pointerEvents="box-none"
      onFocus={showForFocus}
    >
      <View style={styles.row} pointerEvents="box-none">
        <View style={styles.edge} pointerEvents="box-none">
          {feedButtons?.canMarkAsSeen ? <MarkFeedAsSeenButton /> : null}
          {feedButtons?.canDeleteSeen ? <DeleteSeenFeedButton /> : null}
        </View>
        {params?.previousRouteName === 'FilterQuerySheet' ? (
          <EditQueryTab isSaved={Boolean(savedView)} />
        ) : tabs.length > 1 ? (
          <View style={styles.pill} role="tablist">
            <BlurView />
            {tabs.map((route) => (
              <Tab
                key={route.key}
                label={
                  savedView && !savedView.splitBy
                    ? savedView.name
                    : (descriptors[route.key]?.options.title ?? route.name)
                }
                isCurrent={route.name === currentRouteName}
                onPress={() => press(route)}
              />
            ))}
          </View>
        ) : null}
        <View style={[styles.edge, styles.endEdge]} pointerEvents="box-none">
          {feedButtons?.canOpenDigest ? (
            <FeedDigestButton digestTitle={savedView?.name} feedId={feedId} />
          ) : null}
        </View>
      </View>
      {hasCurrentlyReadingBar ? <CurrentlyReadingDocumentBar /> : null}
    </Animated.View>
  )
}

/**
 * One tab of the pill. The current one is marked by its background, by primary text and, for
 * screen readers, by aria-selected.
 */
function Tab({
  label,
  isCurrent,
  onPress,
}: {
  label: string
  isCurrent: boolean
  onPress: () => void
}) {
  const styles = useStyleWithTheme(TabBarStyles)
  return (
    <TouchableOpacity
      role="tab"
      aria-selected={isCurrent}
      style={[styles.tab, isCurrent && styles.currentTab]}
      onPress={onPress}
    >
      <ThemedText secondary={!isCurrent} style={styles.tabText}>
        {label}
      </ThemedText>
    </TouchableOpacity>
  )
}

/** For what was found by a query that is still being worked at. */
function EditQueryTab({ isSaved }: { isSaved: boolean }) {
  const styles = useStyleWithTheme(TabBarStyles)
  return (
    <TouchableOpacity
      role="button"
      style={styles.editQuery}
      onPress={() => {
        void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
        // A saved view and a query not yet saved have separate sheets; neither call is awaited.
        void (isSaved ? openEditQuerySubMenu() : openEditUnsavedQuerySubmenu())
      }}
    >
      <ThemedText style={styles.tabText}>Edit query</ThemedText>
    </TouchableOpacity>
  )
}

/**
 * Takes the theme and the contrast setting, so useStyleWithTheme can build it for either. The pill
 * has a border only in high contrast, and its hidden overflow cuts the blur behind the tabs to the
 * rounded corners.
 */
const TabBarStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    bar: { position: 'absolute', width: '100%' },
    row: { flexDirection: 'row', justifyContent: 'center', alignItems: 'flex-end' },
    edge: { flex: 1, flexDirection: 'row' },
    endEdge: { justifyContent: 'flex-end' },
    pill: {
      flexDirection: 'row',
      padding: 4,
      borderRadius: 28,
      marginBottom: 10,
      overflow: 'hidden',
      borderWidth: isHighContrast ? 1 : 0,
      borderColor: theme.borderSecondary,
    },
    tab: { paddingHorizontal: 12, borderRadius: 28 },
    currentTab: { backgroundColor: theme.inboxTabBarSelection },
    tabText: {
      fontSize: 17,
      lineHeight: 22,
      fontWeight: '500',
      minWidth: 32,
      textAlign: 'center',
      paddingVertical: 4,
    },
    editQuery: {
      height: 32,
      paddingHorizontal: 12,
      marginBottom: 10,
      borderRadius: 28,
      backgroundColor: theme.backgroundElevated,
      ...theme.shadow100,
    },
  })
