/*
 * Draws the bar of tabs with the loading strip on top, and turns presses into navigation. It also
 * tells the store two things that others can read: the height of the bar and the name of the
 * active tab. What is drawn follows the state handed in as props, but a press asks the navigator
 * for its current state, which can be ahead of the last render. Until the library has loaded, the
 * buttons are dimmed and disabled.
 */
import type { BottomTabBarProps } from '@react-navigation/bottom-tabs'
import { LinearGradient } from 'expo-linear-gradient'
import { memo, useEffect } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { LoadingProgressBar } from '#/app/tabs/LoadingProgressBar'
import { Haptics } from '#/foundations/haptics'
import { Spacing } from '#/foundations/layout/spacing'
import { globalState } from '#/store/state/globalState'
import {
  setMobileActiveTab,
  updateMobileLoggedInRootContainerNavBarHeight,
} from '#/store/transientState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { AccountIcon, FeedIcon, HomeIcon, LibraryIcon, SearchIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { MaxFontSizeMultiplier } from '#/ui/text/fontScale'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { useMobileLoggedInRootContainerNavBarHeight } from '#/ui/window/useMobileLoggedInRootContainerNavBarHeight'

/**
 * Without the inset at the bottom of the screen, which is added where the height is stored.
 */
const BAR_HEIGHT = 56
/** Lists shimmer through a little. */
const TRANSLUCENT = 'E8'

/**
 * Looked up by route name, so a renamed tab needs its key changed here too; a name without an
 * entry gives a button no icon.
 */
const ICONS: Record<string, Drawing> = {
  Home: HomeIcon,
  Library: LibraryIcon,
  Feed: FeedIcon,
  Search: SearchIcon,
  Account: AccountIcon,
}

/** Lies over the lower edge of the tabs, which keep their content clear of it. */
export const LoggedInRootContainerTabBar = memo(function LoggedInRootContainerTabBar({
  state,
  navigation,
}: Pick<BottomTabBarProps, 'state' | 'navigation'>) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  const insets = useSafeAreaInsets()
  const height = useMobileLoggedInRootContainerNavBarHeight()
  // The stacks of Library, Feed and Search draw nothing before this same flag is set, so there
  // would be nothing to switch to.
  const isReady = globalState(({ persistentStateLoaded }) => persistentStateLoaded)

  // Runs again when the inset changes, as it may when the phone is turned. With an inset of 34 the
  // stored height is 56 + 34 = 90.
  useEffect(() => {
    void updateMobileLoggedInRootContainerNavBarHeight(BAR_HEIGHT + insets.bottom)
  }, [insets.bottom])

  const activeRoute = state.routes[state.index]
  // The store gets the name in lower case: 'Library' arrives as 'library'.
  useEffect(() => {
    if (activeRoute) {
      void setMobileActiveTab(activeRoute.name.toLowerCase())
    }
  }, [activeRoute])

  // Takes two quick presses on Feed while Home is drawn: the first navigates, and the second
  // already finds Feed current and emits 'tabPress' instead. Judged by the props, both would
  // navigate.
  const press = (route: { name: string; key: string }) => {
    void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
    // Of two quick presses, the second comes before the first has been drawn.
    const { routes, index } = navigation.getState()
    if (route.key === routes[index]?.key) {
      // Those who hear it scroll up and close views, which a return to the tab must not.
      navigation.emit({ type: 'tabPress', target: route.key, canPreventDefault: true })
    } else {
      navigation.navigate(route.name)
    }
  }

  return (
    <View style={[styles.bar, { height }]}>
      <View style={styles.strip}>
        <LoadingProgressBar />
      </View>
      <View style={[styles.body, { height }]}>
        <LinearGradient
          colors={[`${theme.backgroundPrimary}${TRANSLUCENT}`, theme.backgroundPrimary]}
          locations={[0, 0.7]}
          style={styles.gradient}
        />
        <View role="tablist" style={[styles.buttons, { opacity: isReady ? 1 : 0.5 }]}>
          {state.routes.map((route) => (
            <TabButton
              key={route.key}
              label={route.name}
              icon={ICONS[route.name]}
              active={route === activeRoute}
              disabled={!isReady}
              onPress={() => press(route)}
            />
          ))}
        </View>
      </View>
    </View>
  )
})

interface TabButtonProps {
  label: string
  icon?: Drawing
  active: boolean
  disabled: boolean
  onPress: () => void
}

/**
 * `active` sets the colours and also `aria-selected`, so that screen readers learn of the choice
 * as well.
 */
function TabButton({ label, icon, active, disabled, onPress }: TabButtonProps) {
  const theme = useTheme()
  const styles = useStyleWithTheme(makeStyles)
  return (
    <TouchableOpacity
      role="tab"
      aria-selected={active}
      style={styles.button}
      disabled={disabled}
      onPress={onPress}
    >
      <SvgIcon svg={icon} color={active ? theme.iconInteractive : theme.iconSecondary} />
      <ThemedText
        numberOfLines={1}
        maxFontSizeMultiplier={MaxFontSizeMultiplier.XS}
        style={[styles.label, { color: active ? theme.textInteractive : theme.secondaryText }]}
      >
        {label}
      </ThemedText>
    </TouchableOpacity>
  )
}

/**
 * The bar's height is not here because it depends on the inset and is passed inline. The alpha
 * digits are appended to the theme's colour, so `backgroundPrimary` has to be a six-digit hex:
 * '#ffffff' becomes '#ffffffE8', about 91% opaque. On wide screens the buttons stop growing at 500
 * and stay in the middle.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    bar: {
      position: 'absolute',
      bottom: 0,
      width: '100%',
      borderTopWidth: 1,
      borderTopColor: theme.borderSecondaryAlpha,
    },
    strip: { height: 2, backgroundColor: `${theme.backgroundPrimary}${TRANSLUCENT}` },
    body: { paddingHorizontal: Spacing.baseHorizontalMargin },
    gradient: { position: 'absolute', top: 0, bottom: 0, left: 0, width: '200%' },
    buttons: {
      width: '100%',
      maxWidth: 500,
      alignSelf: 'center',
      flexDirection: 'row',
    },
    button: { flex: 1, alignItems: 'center', paddingVertical: 6 },
    label: { fontSize: 10, fontWeight: '600' },
  })
