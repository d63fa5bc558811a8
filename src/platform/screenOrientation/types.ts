/**
 * Holds the screen upright or lets it turn again.
 */
export interface ScreenOrientation {
  /** Upright only. */
  lockToPortrait(): Promise<void>
  unlockOrientation(): Promise<void>
}
