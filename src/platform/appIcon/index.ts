import { getAppIconName, setAlternateAppIcon } from 'expo-alternate-app-icons'
import { onAppStateChange } from '#/platform/appState'
import { captureException } from '#/platform/crashReporter'
import type { DynamicAppIcon } from './types'

let switchedTo: string | undefined
let stopWaiting = (): void => {}

/**
 * A switch turns off the activity that runs, which may close the app; and a second one from that same
 * activity would leave two icons in the launcher. So only the last choice is applied, on leaving,
 * and only from an activity that was started after the switch before.
 */
export const setAppIcon: DynamicAppIcon['setAppIcon'] = async (name) => {
  stopWaiting()
  stopWaiting = onAppStateChange((state) => {
    if (state === 'background' && (!switchedTo || switchedTo === getAppIconName())) {
      stopWaiting()
      switchedTo = name
      setAlternateAppIcon(name).catch(captureException)
    }
  })
}

export const getAppIcon: DynamicAppIcon['getAppIcon'] = () => switchedTo ?? getAppIconName()
