import appConfig from '../../../app.json'
import { onAppLink, openTab, passOnAppLink } from './tabs.web'
import type { Links } from './types'

const WEB_SCHEME = /^https?:/i
const SYSTEM_SCHEME = /^(mailto|tel|sms):/i

/** What the system of a phone would hand back to the app. */
const isOwnLink = (url: string) => url.startsWith(`${appConfig.expo.scheme}:`)

export const canOpenAddress: Links['canOpenAddress'] = async (url) =>
  WEB_SCHEME.test(url) || SYSTEM_SCHEME.test(url) || isOwnLink(url)

export const openAddress: Links['openAddress'] = async (url) => {
  if (WEB_SCHEME.test(url)) {
    openTab(url)
  } else if (SYSTEM_SCHEME.test(url)) {
    location.assign(url)
  } else if (isOwnLink(url)) {
    passOnAppLink(url)
  } else {
    throw new Error(`A browser can't open this kind of address: ${url}`)
  }
}

export const openAppSettings: Links['openAppSettings'] = async () => {
  throw new Error('Settings of the device are not available in a browser')
}

/** The address that a browser loads the app from leads nowhere within it. */
export const getStartLink: Links['getStartLink'] = async () => null
export const onIncomingLink: Links['onIncomingLink'] = onAppLink
