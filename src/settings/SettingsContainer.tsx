/*
 * Registers the screens of the settings stack under the names by which they open one another;
 * UserProfile, for example, leads to the export and to the deletion of the account with
 * navigation.navigate. The stack starts at "Settings", and what opens from there is laid on top.
 * All screens share one set of options, and one of them exists only while the profile counts as
 * staff.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { DeleteAccount } from '#/settings/account/DeleteAccount'
import { ImpersonateUser } from '#/settings/account/ImpersonateUser'
import { UserProfile } from '#/settings/account/UserProfile'
import { AppIconConfig } from '#/settings/app-icon/AppIconConfig'
import { EinkModeConfig } from '#/settings/appearance/EinkModeConfig'
import { ImportViaEmail } from '#/settings/connections/ImportViaEmail'
import { Integration } from '#/settings/connections/Integration'
import { Integrations } from '#/settings/connections/Integrations'
import { DatabaseQueryOptimizer } from '#/settings/developer/DatabaseQueryOptimizer'
import { DebugSettings } from '#/settings/developer/DebugSettings'
import { DeveloperSettings } from '#/settings/developer/DeveloperSettings'
import { ExportData } from '#/settings/export/ExportData'
import { LibraryLocationsConfig } from '#/settings/locations/LibraryLocationsConfig'
import { Settings } from '#/settings/main/Settings'
import { AutoAdvanceConfig } from '#/settings/preferences/AutoAdvanceConfig'
import {
  LongFormUIDefaultsConfig,
  PagedScrollingDefaultsConfig,
} from '#/settings/preferences/categoryDefaults'
import { DefaultViewConfig } from '#/settings/preferences/DefaultViewConfig'
import { HeadphoneGesturesConfig } from '#/settings/preferences/HeadphoneGesturesConfig'
import { SwipeActionsConfig } from '#/settings/swipes/SwipeActionsConfig'
import { useIsStaffProfile } from '#/store/state/updateState'
import type { SettingsStackParams } from '#/ui/routes'
import { useStackOptions } from '#/ui/window/useStackOptions'

/**
 * Made once, outside the component: a navigator created while rendering would be a new component
 * type each time, and React would unmount its screens and lose the history. The type parameter
 * checks the name of each screen, and initialRouteName too, against SettingsStackParams, so a new
 * screen needs an entry there as well.
 */
const Stack = createNativeStackNavigator<SettingsStackParams>()

/** The tab "Account". */
export function SettingsContainer() {
  // Spread before headerShown below, so that false wins whatever these options hold. The native
  // header has to stay off because SettingsScreen draws its own, and there would be two.
  const stackOptions = useStackOptions()
  // DeveloperSettings is registered only while this is true; otherwise the stack has no route of
  // that name to go to. The choice stands inline because a Navigator takes only screens, groups
  // and fragments as children, not a component that wraps a screen.
  const isStaff = useIsStaffProfile()
  return (
    <Stack.Navigator
      initialRouteName="Settings"
      screenOptions={{ ...stackOptions, headerShown: false }}
    >
      <Stack.Screen name="Settings" component={Settings} />
      <Stack.Screen name="SwipeActionsConfig" component={SwipeActionsConfig} />
      <Stack.Screen name="DefaultViewConfig" component={DefaultViewConfig} />
      <Stack.Screen name="AutoAdvanceConfig" component={AutoAdvanceConfig} />
      {isStaff ? <Stack.Screen name="DeveloperSettings" component={DeveloperSettings} /> : null}
      <Stack.Screen name="AppIconConfig" component={AppIconConfig} />
      <Stack.Screen name="DebugSettings" component={DebugSettings} />
      <Stack.Screen name="HeadphoneGesturesConfig" component={HeadphoneGesturesConfig} />
      <Stack.Screen name="LibraryLocationsConfig" component={LibraryLocationsConfig} />
      <Stack.Screen name="UserProfile" component={UserProfile} />
      <Stack.Screen name="DeleteAccount" component={DeleteAccount} />
      <Stack.Screen name="Integrations" component={Integrations} />
      <Stack.Screen name="Integration" component={Integration} />
      <Stack.Screen name="ImportViaEmail" component={ImportViaEmail} />
      <Stack.Screen name="ExportData" component={ExportData} />
      <Stack.Screen name="DatabaseQueryOptimizer" component={DatabaseQueryOptimizer} />
      <Stack.Screen name="EinkModeConfig" component={EinkModeConfig} />
      <Stack.Screen name="PagedScrollingDefaultsConfig" component={PagedScrollingDefaultsConfig} />
      <Stack.Screen name="LongFormUIDefaultsConfig" component={LongFormUIDefaultsConfig} />
      <Stack.Screen name="ImpersonateUser" component={ImpersonateUser} />
    </Stack.Navigator>
  )
}
