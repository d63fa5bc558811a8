export interface DeviceDescription {
  brand: string | null
  manufacturer: string | null
  model: string | null
  /** What the owner calls the device. */
  name: string | null
  /** Names the kind of board, never a single device. */
  deviceId: string | null
  /** The maker's inner name of the hardware. */
  hardwareName: string | null
  /** What the device says of itself; screens decide by the width of the window instead. */
  isTablet: boolean
  osName: string
  osVersion: string
  /** The Android API level, or null elsewhere. */
  androidApiLevel: number | null
  appVersion: string
  /** The build number of the installed app. */
  buildVersion: string
}
