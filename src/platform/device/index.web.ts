/*
 * Describes the browser's system from its user agent, once, on loading; what a page can't learn is
 * null.
 */
import appConfig from '../../../app.json'
import type { DeviceDescription } from './types'

/**
 * The first match wins, so order counts: Android also names Linux, and "iPhone OS 17_4 like Mac OS
 * X" must give iOS 17.4. The empty group gives Linux an empty version.
 */
const SYSTEMS: [RegExp, string][] = [
  [/Android ([\d.]+)/, 'Android'],
  [/(?:iPhone|CPU) OS ([\d_]+)/, 'iOS'],
  [/Windows NT ([\d.]+)/, 'Windows'],
  [/Mac OS X ([\d_.]+)/, 'macOS'],
  [/Linux()/, 'Linux'],
]

function readSystem(userAgent: string) {
  for (const [pattern, osName] of SYSTEMS) {
    const match = userAgent.match(pattern)
    if (match) return { osName, osVersion: match[1]!.replaceAll('_', '.') }
  }
  return { osName: 'Browser', osVersion: '' }
}

export const device: DeviceDescription = {
  brand: null,
  manufacturer: null,
  model: null,
  name: null,
  deviceId: null,
  hardwareName: null,
  isTablet: false,
  ...readSystem(globalThis.navigator?.userAgent ?? ''),
  androidApiLevel: null,
  appVersion: appConfig.expo.version,
  buildVersion: appConfig.expo.version,
}
