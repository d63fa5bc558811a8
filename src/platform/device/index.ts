/*
 * Reads what Expo tells of the phone and the installed app, once, when the module loads. Fields
 * that must be text get a fallback in place of null; the others pass null on.
 */
import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application'
import * as Device from 'expo-device'
import type { DeviceDescription } from './types'

export const device: DeviceDescription = {
  brand: Device.brand,
  manufacturer: Device.manufacturer,
  model: Device.modelName,
  name: Device.deviceName,
  deviceId: Device.productName,
  hardwareName: Device.designName,
  isTablet: Device.deviceType === Device.DeviceType.TABLET,
  osName: Device.osName ?? 'Android',
  osVersion: Device.osVersion ?? '',
  androidApiLevel: Device.platformApiLevel,
  appVersion: nativeApplicationVersion ?? '',
  buildVersion: nativeBuildVersion ?? '',
}
