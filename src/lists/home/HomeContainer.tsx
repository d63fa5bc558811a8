/*
 * Sets up the stack of the Home tab, with Home at its root and the list of a single view above it.
 * Nothing is drawn until the persistent state is loaded, as Home reads its views from there. Home
 * is given as a render function because it needs `cards`, which a plain `component` would not
 * receive.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { type ReactNode, useEffect } from 'react'
import { Home } from '#/lists/home/Home'
import { FilteredViewDocumentListTabs } from '#/lists/tabs/FilteredViewDocumentListTabs'
import { getListScreenId } from '#/lists/tabs/getListScreenId'
import { globalState } from '#/store/state/globalState'
import type { HomeStackParams } from '#/ui/routes'
import { setDefaultOrientation } from '#/ui/window/orientation'
import { useStackOptions } from '#/ui/window/useStackOptions'

const Stack = createNativeStackNavigator<HomeStackParams>()

/** The Home tab: its screen, and the views opened from it. */
export function HomeContainer({ cards }: { cards: ReactNode }) {
  const persistentStateLoaded = globalState((state) => state.persistentStateLoaded)
  const stackOptions = useStackOptions()
  // Runs once on mount, even if the state isn't loaded yet.
  useEffect(() => {
    void setDefaultOrientation()
  }, [])
  // Has to stay below the hooks, which must run on every render.
  if (!persistentStateLoaded) {
    return null
  }
  return (
    <Stack.Navigator
      initialRouteName="HomeScreen"
      screenOptions={{ ...stackOptions, headerShown: false, title: '' }}
    >
      <Stack.Screen name="HomeScreen">{() => <Home cards={cards} />}</Stack.Screen>
      <Stack.Screen
        name="HomeFilteredViewDocumentList"
        component={FilteredViewDocumentListTabs}
        getId={getListScreenId}
      />
    </Stack.Navigator>
  )
}
