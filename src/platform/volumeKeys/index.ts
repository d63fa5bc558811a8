/*
 * Connects the app to the native module for the volume keys; listeners are added singly but
 * removed all together.
 */
import { requireNativeModule } from 'expo'
import type { VolumeButton, VolumeKeys } from './types'

/** Written in `modules/volume-keys`. */
interface VolumeKeysModule {
  addListener(name: 'onPress', listener: (event: { button: VolumeButton }) => void): void
  removeAllListeners(name: 'onPress'): void
}

/**
 * Looked up at each call, not on import, because requireNativeModule throws where the module is
 * missing.
 */
const getModule = () => requireNativeModule<VolumeKeysModule>('VolumeKeys')

export const addVolumeKeyListener: VolumeKeys['addVolumeKeyListener'] = (listener) => {
  getModule().addListener('onPress', ({ button }) => listener(button))
}

export const removeAllVolumeKeyListeners: VolumeKeys['removeAllVolumeKeyListeners'] = () =>
  getModule().removeAllListeners('onPress')
