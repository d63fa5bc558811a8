export const VolumeButton = { Up: 'up', Down: 'down' } as const
export type VolumeButton = (typeof VolumeButton)[keyof typeof VolumeButton]

/** While someone listens, the two keys don't change the volume. */
export interface VolumeKeys {
  addVolumeKeyListener(listener: (button: VolumeButton) => void): void
  removeAllVolumeKeyListeners(): void
}
