import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { LoggedInRootContainerTabs } from '#/app/logged-in/LoggedInRootContainerTabs'
import { MOUNTED_COMPONENTS } from '#/app/logged-in/mountedComponents'
import type { LoggedInStackParams } from '#/ui/routes'
import { useStatusBarOptions } from '#/ui/useStatusBarOptions'

const LoggedInStack = createNativeStackNavigator<LoggedInStackParams>()

export function LoggedInRootContainer() {
  const statusBar = useStatusBarOptions()
  return (
    <>
      <LoggedInStack.Navigator screenOptions={{ ...statusBar, headerShown: false }}>
        <LoggedInStack.Screen
          name="LoggedInRootContainerTabs"
          component={LoggedInRootContainerTabs}
        />
      </LoggedInStack.Navigator>
      {Object.entries(MOUNTED_COMPONENTS).map(([name, Component]) => (
        <Component key={name} />
      ))}
    </>
  )
}
