import { requireNativeModule } from 'expo'
import { Linking } from 'react-native'
import type { Links, StartLink } from './types'

/** Written in `modules/start-link`. */
interface StartLinkModule {
  forget(): void
}

/** Else the system would name it again to a new screen or the next run of the app, such as after a sign-out. */
const forgetLink = () => requireNativeModule<StartLinkModule>('StartLink').forget()

let startLink: Promise<StartLink | null> = Promise.resolve(null)

export const canOpenAddress: Links['canOpenAddress'] = (url) => Linking.canOpenURL(url)
export const openAddress: Links['openAddress'] = async (url) => {
  await Linking.openURL(url)
}
export const openAppSettings: Links['openAppSettings'] = () => Linking.openSettings()
export const getStartLink: Links['getStartLink'] = () => {
  startLink = startLink.then(async (last) => {
    const url = await Linking.getInitialURL()
    if (!url) {
      return last
    }
    forgetLink()
    return { url }
  })
  return startLink
}
export const onIncomingLink: Links['onIncomingLink'] = (listener) => {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    forgetLink()
    listener(url)
  })
  return () => subscription.remove()
}
