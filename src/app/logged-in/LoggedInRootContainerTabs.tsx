import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { createDrawerNavigator } from '@react-navigation/drawer'
import { View } from 'react-native'
import { LoggedInRootContainerTabBar } from '#/app/tabs/LoggedInRootContainerTabBar'
import { FeedViewContainer, LibraryViewContainer, SearchStackContainer } from '#/app/tabs/tabStacks'
import { HomeContainer } from '#/lists/home/HomeContainer'
import { signOut } from '#/sign-in/logout'
import type { DrawerParams, TabParams } from '#/ui/routes'
import { SettingsButton } from '#/ui/settings-rows/SettingsButton'

const Drawer = createDrawerNavigator<DrawerParams>()
const Tabs = createBottomTabNavigator<TabParams>()

export function LoggedInRootContainerTabs() {
  return (
    <Drawer.Navigator screenOptions={{ headerShown: false }}>
      <Drawer.Screen name="MainTabs" component={MainTabs} />
    </Drawer.Navigator>
  )
}

function MainTabs() {
  return (
    <Tabs.Navigator
      initialRouteName="Library"
      screenOptions={{ headerShown: false }}
      tabBar={(props) => <LoggedInRootContainerTabBar {...props} />}
    >
      <Tabs.Screen name="Home" component={HomeContainer} />
      <Tabs.Screen name="Library" component={LibraryViewContainer} />
      <Tabs.Screen name="Feed" component={FeedViewContainer} />
      <Tabs.Screen name="Search" component={SearchStackContainer} />
      <Tabs.Screen name="Account" component={AccountTab} />
    </Tabs.Navigator>
  )
}

/** Until the settings stand. */
function AccountTab() {
  return (
    <View style={{ flex: 1, justifyContent: 'center' }}>
      <SettingsButton title="Logout" onPress={signOut} />
    </View>
  )
}
