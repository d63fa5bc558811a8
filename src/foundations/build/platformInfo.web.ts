import { UAParser } from 'ua-parser-js'
import { buildSettings } from '#/foundations/build/buildSettings'
import type { PlatformInfo } from '#/foundations/build/platformInfoTypes'

/** The reading page is told it: a busy browser may give a frame of its own process another one at first. */
const { appUserAgent } = globalThis as { appUserAgent?: string }

const os = new UAParser(appUserAgent || (globalThis.navigator?.userAgent ?? '')).getOS()

/** Serves the browser and the reading page, which has nothing of the phone's own. */
export const platformInfo: PlatformInfo = {
  appVersion: buildSettings.appVersion,
  logLevelPreference: buildSettings.logLevel,
  isBoox: false,
  systemName: os.name,
  systemVersion: os.version,
}
