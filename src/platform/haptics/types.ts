/** Never fails: a device that can't be felt is silent. */
export interface HapticEngine {
  selection(): void
}
