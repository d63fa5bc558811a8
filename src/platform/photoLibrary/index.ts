/*
 * Asks for leave to add pictures and puts files into the device's library through
 * expo-media-library.
 */
import { Asset, requestPermissionsAsync } from 'expo-media-library'
import { device } from '#/platform/device'
import type { PhotoLibrary } from './types'

/** From this Android on, an app may always add pictures. */
const FREE_SINCE_API_LEVEL = 33

export const askToSavePictures: PhotoLibrary['askToSavePictures'] = async () => {
  const { status } = await requestPermissionsAsync(true)
  // A refusal is overruled from level 33 on; a device without a level counts as 0, so there it
  // stands.
  return status === 'granted' || (device.androidApiLevel ?? 0) >= FREE_SINCE_API_LEVEL
}

export const savePicture: PhotoLibrary['savePicture'] = async (uri) => {
  await Asset.create(uri)
}
