import { Linking } from 'react-native'
import type { Links } from './types'

export const canOpenAddress: Links['canOpenAddress'] = (url) => Linking.canOpenURL(url)
export const openAddress: Links['openAddress'] = async (url) => {
  await Linking.openURL(url)
}
export const openAppSettings: Links['openAppSettings'] = () => Linking.openSettings()
export const getStartLink: Links['getStartLink'] = () => Linking.getInitialURL()
export const onIncomingLink: Links['onIncomingLink'] = (listener) => {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url))
  return () => subscription.remove()
}
