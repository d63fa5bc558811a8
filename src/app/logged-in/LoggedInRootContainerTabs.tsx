/*
 * Lays out the main tabs inside a drawer and moves them in step with the reading layer that slides
 * over them. Nothing is drawn until the client state has loaded; then the drawer holds one screen,
 * which holds the tab navigator. The tabs stay mounted while a document is open, but are made
 * inert and hidden from screen readers. The animated offset they move by comes from a context
 * shared with the reading side, so the two need no messages between them.
 */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { createDrawerNavigator } from '@react-navigation/drawer'
import { useNavigation } from '@react-navigation/native'
import { type ReactNode, useEffect, useRef } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { Extrapolation, interpolate, useAnimatedStyle } from 'react-native-reanimated'
import { DrawerContent } from '#/app/drawers/DrawerContent'
import { STILL_DRAWER_OPTIONS, StillDrawer } from '#/app/drawers/StillDrawer'
import { useDrawerSwipe } from '#/app/drawers/useDrawerSwipe'
import { useStartPlace } from '#/app/logged-in/useStartPlace'
import { getFirstTab } from '#/app/startPlace'
import { LoggedInRootContainerTabBar } from '#/app/tabs/LoggedInRootContainerTabBar'
import { FeedViewContainer, LibraryViewContainer, SearchStackContainer } from '#/app/tabs/tabStacks'
import { HomeCards } from '#/digest/HomeCards'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { HomeContainer } from '#/lists/home/HomeContainer'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import {
  useDocumentOmbrelAnimatedValueContext,
  useDocumentOmbrelAnimationStyleContext,
} from '#/reading/opening/overlay'
import { SettingsContainer } from '#/settings/SettingsContainer'
import { useIsMobileCPUThrottled } from '#/store/settings/developerSettings'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { useSetEinkDefaultSettingsIfNeeded } from '#/store/settings/einkDevice'
import { globalState } from '#/store/state/globalState'
import { OWN_LAYER } from '#/ui/motion/ownLayer'
import type { DrawerParams, TabParams } from '#/ui/routes'
import { useFocusReturn } from '#/ui/window/focus'
import { getTabOptions } from '#/ui/window/tabOptions'
import { useInert } from '#/ui/window/useInert'

const Drawer = createDrawerNavigator<DrawerParams>()
const Tabs = createBottomTabNavigator<TabParams>()

const MAX_DRAWER_WIDTH = 350
/** How far the tabs give way when a document slides over them. */
const PARALLAX = 100

export function LoggedInRootContainerTabs() {
  const { width } = useWindowDimensions()
  // Nine tenths of the window up to the maximum: a width of 360 gives 324, while 800 would give
  // 720 and is held at 350.
  const drawerWidth = Math.min(MAX_DRAWER_WIDTH, 0.9 * width)
  const isStill = useMobileAreAnimationsDisabled()
  const { firstPage, endStart } = useStartPlace()
  const isClientStateLoaded = globalState((state) => state.clientStateLoaded)
  // Elsewhere than in the library and the feed, a sideways swipe does not open the drawer.
  const canSwipeDrawer = globalState(
    ({ mobileActiveTab }) => mobileActiveTab === 'library' || mobileActiveTab === 'feed',
  )
  const movement = useMovementWithReadingOverlay(width)
  const tabs = useRef<View>(null)
  const isReading = useCurrentlyReadingDocumentId() !== null
  // The tabs lie under the document without being unmounted, so they have to be kept from taking
  // input meanwhile.
  useInert(tabs, isReading)
  useFocusReturn(isReading)
  useSetEinkDefaultSettingsIfNeeded()
  useSlowDevice()

  // Comes after all the hooks, because React needs the same hooks in the same order in each
  // render.
  if (!isClientStateLoaded) {
    return null
  }
  return (
    <Animated.View
      style={[styles.fill, OWN_LAYER, movement]}
      onStartShouldSetResponderCapture={() => {
        // The capture phase asks this view before its children, so any first touch ends the start
        // phase. Answering `false` leaves the touch itself to the children.
        endStart()
        return false
      }}
    >
      <View ref={tabs} style={styles.fill} aria-hidden={isReading}>
        <Drawer.Navigator
          drawerContent={({ navigation }) => {
            const content = <DrawerContent navigation={navigation} />
            // With animations off, the content gets a wrapper of its own with the same width, and
            // STILL_DRAWER_OPTIONS, spread last, override the options above them.
            return isStill ? <StillDrawer width={drawerWidth}>{content}</StillDrawer> : content
          }}
          screenOptions={{
            headerShown: false,
            drawerStyle: { width: drawerWidth },
            swipeEnabled: canSwipeDrawer,
            ...(isStill && STILL_DRAWER_OPTIONS),
          }}
        >
          <Drawer.Screen name="MainTabs">
            {() => (
              <DrawerSwipeArea isEnabled={canSwipeDrawer}>
                <MainTabs firstTab={getFirstTab(firstPage)} />
              </DrawerSwipeArea>
            )}
          </Drawer.Screen>
        </Drawer.Navigator>
      </View>
    </Animated.View>
  )
}

/**
 * A component of its own so that `useNavigation` is called inside the drawer's screen and yields
 * the drawer's navigation; called in LoggedInRootContainerTabs it would yield that of the stack
 * outside.
 */
function DrawerSwipeArea({ isEnabled, children }: { isEnabled: boolean; children: ReactNode }) {
  return (
    <View style={styles.fill} {...useDrawerSwipe(useNavigation(), isEnabled)}>
      {children}
    </View>
  )
}

/**
 * `initialRouteName` counts when the navigator is created. A `firstTab` that changes later does
 * not switch the tab.
 */
function MainTabs({ firstTab }: { firstTab: keyof TabParams }) {
  return (
    <Tabs.Navigator
      initialRouteName={firstTab}
      screenOptions={getTabOptions}
      tabBar={({ state, navigation }) => (
        <LoggedInRootContainerTabBar state={state} navigation={navigation} />
      )}
    >
      <Tabs.Screen name="Home" component={HomeTab} />
      <Tabs.Screen name="Library" component={LibraryViewContainer} />
      <Tabs.Screen name="Feed" component={FeedViewContainer} />
      <Tabs.Screen name="Search" component={SearchStackContainer} />
      <Tabs.Screen name="Account" component={SettingsContainer} />
    </Tabs.Navigator>
  )
}

/**
 * Gives the navigator a fixed component while still passing the cards in; an inline one would
 * remount the tab on each render.
 */
function HomeTab() {
  return <HomeContainer cards={<HomeCards />} />
}

function useMovementWithReadingOverlay(width: number) {
  const offset = useDocumentOmbrelAnimatedValueContext()
  const animationStyle = useDocumentOmbrelAnimationStyleContext()
  // The offset is the distance of the reading layer from the left edge. With a width of 400, an
  // offset of 400 leaves the tabs in place, 200 moves them to -50 and 0 to -100. Opacity changes
  // in the last 20 points alone: 20 is fully visible, 10 is half, 0 is gone. In an animation style
  // other than `normal` the tabs fade but don't shift, and clamping holds the end values beyond
  // either range.
  return useAnimatedStyle(() => ({
    opacity: interpolate(offset.value, [0, 20], [0, 1], Extrapolation.CLAMP),
    transform: [
      {
        translateX:
          animationStyle.value === 'normal'
            ? interpolate(offset.value, [0, width], [-PARALLAX, 0], Extrapolation.CLAMP)
            : 0,
      },
    ],
  }))
}

/** For developers: makes a fast device as slow as an old phone. */
function useSlowDevice(): void {
  const isThrottled = useIsMobileCPUThrottled()
  useEffect(() => {
    // Outside development and tests the setting has no effect.
    if (!isDevOrTest || !isThrottled) {
      return
    }
    // Twice a second, filling and sorting 100,000 numbers blocks the JavaScript thread for a
    // while.
    const interval = setInterval(() => {
      const numbers = Array.from({ length: 100_000 }, () => Math.floor(Math.random() * 100_000))
      numbers.sort((a, b) => a - b)
    }, 500)
    // Without this the load would go on after the setting is switched off, and a second interval
    // would add to it when switched on again.
    return () => clearInterval(interval)
  }, [isThrottled])
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
