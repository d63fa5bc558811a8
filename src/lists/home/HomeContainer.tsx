import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { useEffect } from 'react'
import { DisplayTheme } from '#/foundations/screenEnums'
import { Home } from '#/lists/home/Home'
import { FilteredViewDocumentListTabs } from '#/lists/tabs/FilteredViewDocumentListTabs'
import { globalState } from '#/store/state/globalState'
import type { HomeStackParams } from '#/ui/routes'
import { useThemeType } from '#/ui/theming'
import { setDefaultOrientation } from '#/ui/window/orientation'

const Stack = createNativeStackNavigator<HomeStackParams>()

/** The Home tab: its screen, and the views opened from it. */
export function HomeContainer() {
  const persistentStateLoaded = globalState((state) => state.persistentStateLoaded)
  const themeType = useThemeType()
  useEffect(() => {
    void setDefaultOrientation()
  }, [])
  if (!persistentStateLoaded) {
    return null
  }
  return (
    <Stack.Navigator
      initialRouteName="HomeScreen"
      screenOptions={{
        headerShown: false,
        title: '',
        statusBarStyle: themeType === DisplayTheme.Default ? 'dark' : 'light',
      }}
    >
      <Stack.Screen name="HomeScreen" component={Home} />
      <Stack.Screen
        name="HomeFilteredViewDocumentList"
        component={FilteredViewDocumentListTabs}
        getId={({ params }) => params?.filteredViewId ?? params?.filterQuery}
      />
    </Stack.Navigator>
  )
}
