import { shareFile } from '#/platform/share'
import type { PhotoLibrary } from './types'

/** A browser has no photos of its own; it saves the picture like any download. */
export const askToSavePictures: PhotoLibrary['askToSavePictures'] = async () => true
export const savePicture: PhotoLibrary['savePicture'] = (uri) =>
  shareFile(uri, { mimeType: 'image/jpeg' })
