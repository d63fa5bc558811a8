/** What the device says about itself, and what a build wants of its logs. */
export interface PlatformInfo {
  appVersion: string
  /** The name of the least level that is printed. */
  logLevelPreference: string | undefined
  /** An e-ink device made by Boox. */
  isBoox: boolean
  systemName: string | undefined
  systemVersion: string | undefined
}
