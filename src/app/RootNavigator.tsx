/*
 * Builds the root stack of screens and follows what is in front of it. The login and onboarding
 * state pick the first route, and a context lets the tree ask for the focused one. At each change
 * of the navigation state, `noteScreenChange` compares the depth and key of the front screen with
 * what it remembers, to deal with touches and to leave a breadcrumb. Its memory is in refs, as
 * nothing drawn depends on it.
 */
import {
  DarkTheme,
  NavigationContainer,
  type NavigationState,
  type PartialState,
  useNavigationContainerRef,
} from '@react-navigation/native'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { useMemo, useRef } from 'react'
import { LoggedInRootContainer } from '#/app/logged-in/LoggedInRootContainer'
import { RootNavigationContext } from '#/app/RootNavigationContext'
import { getFirstRoute } from '#/app/startPlace'
import { useKeys } from '#/app/useKeys'
import { addBreadcrumb } from '#/platform/crashReporter'
import { useCurrentlyReadingDocument } from '#/reading/opening/openDocumentState'
import { DatabaseExplorer } from '#/settings/developer/DatabaseExplorer'
import { AuthWebViewScreen } from '#/sign-in/AuthWebViewScreen'
import { LoginScreen } from '#/sign-in/LoginScreen'
import { OnboardingContainer } from '#/sign-in/onboarding/OnboardingContainer'
import type { RootStackParams } from '#/ui/routes'
import { passOverTouches } from '#/ui/window/TouchGuard'
import { useStackOptions } from '#/ui/window/useStackOptions'

const RootStack = createNativeStackNavigator<RootStackParams>()

/** What lies beneath the screens shows through. */
const TRANSPARENT_THEME = {
  ...DarkTheme,
  colors: { ...DarkTheme.colors, background: 'transparent', card: 'transparent' },
}

/**
 * Without the gesture nobody can swipe such a screen away, back to one that no longer fits.
 */
const FIXED_SCREEN = { headerShown: false, gestureEnabled: false } as const
const FADING_SCREEN = { ...FIXED_SCREEN, animation: 'fade' } as const

type State = NavigationState | PartialState<NavigationState>

/** How many screens lie beneath the one in front, and which that is. */
function findScreenInFront({ index = 0, type, routes }: State): { depth: number; key?: string } {
  const route = routes[index]
  const inner = route?.state ? findScreenInFront(route.state) : { depth: 0 }
  // Only a stack lays screens over each other, so the index of tabs or a drawer adds nothing. A
  // root stack at 0 with tabs at 2, whose stack is at 1, gives depth 1 and the key of that
  // innermost route. With that inner stack at 0, depth is 0 and the key is the root route's,
  // whichever tab is in front.
  const ownDepth = type === 'stack' ? index : 0
  return { depth: ownDepth + inner.depth, key: inner.depth > 0 ? inner.key : route?.key }
}

interface RootNavigatorProps {
  isLoggedIn: boolean
  isOnboarded: boolean
}

export function RootNavigator({ isLoggedIn, isOnboarded }: RootNavigatorProps) {
  const container = useNavigationContainerRef()
  // One lasting object, so that a render here doesn't redraw everything that reads the context.
  const rootNavigation = useMemo(
    () => ({ getCurrentRoute: () => container.getCurrentRoute() }),
    [container],
  )
  const isReading = useCurrentlyReadingDocument() !== null
  const stackOptions = useStackOptions()
  const fading = useStackOptions(FADING_SCREEN)
  const lastRouteName = useRef<string>(undefined)
  useKeys(container)

  // Holds keys rather than names: a screen pushed a second time has a new key and counts as new.
  const knownScreens = useRef(new Set<string | undefined>())
  const lastDepth = useRef(0)
  const noteScreenChange = () => {
    const state = container.getRootState()
    const { depth, key } = state ? findScreenInFront(state) : { depth: 0 }
    // Going back and from tab to tab can be as quick as one likes, and what takes a screen's place comes by itself.
    if (depth > lastDepth.current && !knownScreens.current.has(key)) {
      passOverTouches()
    }
    // Noted at every change, also on the way back, so that the next one is measured against what
    // is in front now.
    knownScreens.current.add(key)
    lastDepth.current = depth
    const name = container.getCurrentRoute()?.name
    // The state also changes without a change of screen, such as when a route gets new parameters.
    if (name !== lastRouteName.current) {
      addBreadcrumb({
        type: 'navigation',
        category: 'screen change',
        message: `screen "${name}" opened`,
      })
      lastRouteName.current = name
    }
  }

  // `initialRouteName` counts only when the navigator mounts; a later change of either prop
  // doesn't move to another screen by itself.
  return (
    <NavigationContainer
      ref={container}
      theme={TRANSPARENT_THEME}
      onStateChange={noteScreenChange}
      documentTitle={{ enabled: false }}
    >
      <RootNavigationContext.Provider value={rootNavigation}>
        <RootStack.Navigator
          initialRouteName={getFirstRoute(isLoggedIn, isOnboarded)}
          screenOptions={{ ...stackOptions, statusBarHidden: isReading }}
        >
          <RootStack.Screen
            name="LoggedInRootContainer"
            component={LoggedInRootContainer}
            options={fading}
          />
          <RootStack.Screen name="Login" component={LoginScreen} options={fading} />
          <RootStack.Screen name="Onboarding" component={OnboardingContainer} options={fading} />
          <RootStack.Screen
            name="AuthWebView"
            component={AuthWebViewScreen}
            options={FIXED_SCREEN}
          />
          <RootStack.Screen
            name="DatabaseExplorer"
            component={DatabaseExplorer}
            options={{ headerShown: false }}
          />
        </RootStack.Navigator>
      </RootNavigationContext.Provider>
    </NavigationContainer>
  )
}
