import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application'
import * as Device from 'expo-device'
import type { DeviceDescription } from './types'

export const device: DeviceDescription = {
  brand: Device.brand,
  model: Device.modelName,
  hardwareName: Device.designName,
  isTablet: Device.deviceType === Device.DeviceType.TABLET,
  osName: Device.osName ?? 'Android',
  osVersion: Device.osVersion ?? '',
  androidApiLevel: Device.platformApiLevel,
  appVersion: nativeApplicationVersion ?? '',
  buildVersion: nativeBuildVersion ?? '',
}
