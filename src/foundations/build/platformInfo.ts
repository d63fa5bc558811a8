/*
 * Combines build settings with the device's own report, read once at load; a device without a
 * brand is no Boox.
 */
import { buildSettings } from '#/foundations/build/buildSettings'
import type { PlatformInfo } from '#/foundations/build/platformInfoTypes'
import { device } from '#/platform/device'

export const platformInfo: PlatformInfo = {
  appVersion: buildSettings.appVersion,
  logLevelPreference: buildSettings.logLevel,
  isBoox: /onyx|boox/i.test(device.brand ?? ''),
  systemName: device.osName,
  systemVersion: device.osVersion,
}
