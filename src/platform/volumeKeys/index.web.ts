import type { VolumeKeys } from './types'

/** A browser keeps these keys from its pages: no press is ever heard. */
export const addVolumeKeyListener: VolumeKeys['addVolumeKeyListener'] = () => {}

export const removeAllVolumeKeyListeners: VolumeKeys['removeAllVolumeKeyListeners'] = () => {}
