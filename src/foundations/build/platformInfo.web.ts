import { UAParser } from 'ua-parser-js'
import { buildSettings } from '#/foundations/build/buildSettings'
import type { PlatformInfo } from '#/foundations/build/platformInfoTypes'

const os = new UAParser(globalThis.navigator?.userAgent ?? '').getOS()

/** Serves the browser and the reading page, which has nothing of the phone's own. */
export const platformInfo: PlatformInfo = {
  appVersion: buildSettings.appVersion,
  logLevelPreference: buildSettings.logLevel,
  isBoox: false,
  systemName: os.name,
  systemVersion: os.version,
}
