import { onAppLink, openTab } from './tabs.web'
import type { Links } from './types'

const WEB_SCHEME = /^https?:/i
const SYSTEM_SCHEME = /^(mailto|tel|sms):/i

export const canOpenAddress: Links['canOpenAddress'] = async (url) =>
  WEB_SCHEME.test(url) || SYSTEM_SCHEME.test(url)

export const openAddress: Links['openAddress'] = async (url) => {
  if (WEB_SCHEME.test(url)) {
    openTab(url)
  } else if (SYSTEM_SCHEME.test(url)) {
    location.assign(url)
  } else {
    throw new Error(`A browser can't open this kind of address: ${url}`)
  }
}

export const openAppSettings: Links['openAppSettings'] = async () => {
  throw new Error('Settings of the device are not available in a browser')
}

export const getStartLink: Links['getStartLink'] = async () => globalThis.location?.href ?? null
export const onIncomingLink: Links['onIncomingLink'] = onAppLink
