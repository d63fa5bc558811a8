/*
 * Draws the tabs of a navigator as a floating pill and moves it out of sight while the list is
 * scrolled down. The navigator's routes are filtered down to those on offer, and a pill appears
 * only if at least two are left. One animated value drives both opacity and position; the scroll
 * direction and a press on a tab each set it going. A press is first announced as an event, which
 * lets a listener act on it or prevent the navigation.
 */
import type { BottomTabBarProps } from '@react-navigation/bottom-tabs'
import { useEffect, useMemo } from 'react'
import { Animated, StyleSheet, TouchableOpacity, View } from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { Spacing } from '#/foundations/spacing'
import { useKeyAndValueToSplitBy } from '#/lists/listQuery'
import { isRouteOffered } from '#/lists/tabBarRules'
import { qvAnimatedTiming } from '#/store/animationTiming'
import { useDocumentLocations, useSavedFilteredViewById } from '#/store/libraryHooks'
import { BlurView } from '#/ui/BlurView'
import { useNativeDriver } from '#/ui/nativeDriver'
import { ThemedText } from '#/ui/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useMobileLoggedInRootContainerNavBarHeight } from '#/ui/useMobileLoggedInRootContainerNavBarHeight'

interface DocumentListTabBarProps extends BottomTabBarProps {
  isFeedView: boolean
  filteredViewId?: string
  scrollingDown: boolean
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
}: DocumentListTabBarProps) {
  const styles = useStyleWithTheme(TabBarStyles)
  const navBarHeight = useMobileLoggedInRootContainerNavBarHeight()
  const documentLocations = useDocumentLocations()
  // A saved view without a split lends its name to the tab. Otherwise the label is the title
  // option of the route or, where that is missing, the route name.
  const savedView = useSavedFilteredViewById(filteredViewId)
  // `state.index` counts within all routes of the navigator, so the name is read here and not from
  // the filtered `tabs`, where the same index could point at another route.
  const currentRouteName = state.routes[state.index]!.name
  const { keyToSplitBy } = useKeyAndValueToSplitBy({ filteredViewId, currentRouteName })

  // 1 is shown and 0 is hidden. At 0.5 the bar has half its opacity and sits 50 points lower. The
  // empty dependency list keeps one value for the life of the component, so a render does not
  // reset a running animation.
  const visibility = useMemo(() => new Animated.Value(1), [])
  const animateTo = (toValue: number, duration: number) =>
    qvAnimatedTiming(visibility, { toValue, duration, useNativeDriver }).start()
  useEffect(() => {
    // A change of direction halfway stops the old animation, and the new one goes on from the
    // value reached.
    visibility.stopAnimation()
    animateTo(scrollingDown ? 0 : 1, 250)
  }, [scrollingDown])

  // Only the bar leaves these routes out; they stay in the navigator's state.
  const tabs = state.routes.filter(({ name }) =>
    isRouteOffered({ routeName: name, keyToSplitBy, isFeedView, documentLocations }),
  )
  const press = (route: (typeof tabs)[number]) => {
    // Sent for the current tab too, where nothing is navigated. A list already on screen learns of
    // the press only through this event.
    const { defaultPrevented } = navigation.emit({
      type: 'tabPress',
      target: route.key,
      canPreventDefault: true,
    })
    void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
    if (route.name !== currentRouteName && !defaultPrevented) {
      navigation.navigate(route.name)
    }
    // Brings the bar back faster than scrolling does. The effect above runs only when
    // `scrollingDown` changes, so it does not hide the bar again while that flag stays true.
    animateTo(1, 100)
  }

  return (
    <Animated.View
      style={[
        styles.bar,
        {
          bottom: navBarHeight - 1,
          opacity: visibility,
          transform: [
            { translateY: visibility.interpolate({ inputRange: [0, 1], outputRange: [100, 0] }) },
          ],
        },
      ]}
      pointerEvents="box-none"
    >
      {tabs.length > 1 ? (
        <View style={styles.row} pointerEvents="box-none">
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
        </View>
      ) : null}
    </Animated.View>
  )
}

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

/**
 * `overflow: 'hidden'` on the pill cuts the blur behind the tabs to the rounded corners. The
 * border has a width only in high contrast.
 */
const TabBarStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    bar: { position: 'absolute', width: '100%' },
    row: { flexDirection: 'row', justifyContent: 'center', zIndex: 1 },
    pill: {
      flexDirection: 'row',
      padding: 4,
      borderRadius: 28,
      marginHorizontal: Spacing.baseHorizontalMargin,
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
  })
