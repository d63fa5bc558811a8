import { showAlert } from '#/platform/alerts'
import { openAppSettings } from '#/platform/links'
import { askToSavePictures } from '#/platform/photoLibrary'

/** Asks for the permission, and tells whoever refuses it where to give it after all. */
export async function maySavePictures(): Promise<boolean> {
  const isGranted = await askToSavePictures()
  if (!isGranted) {
    showAlert(
      'Sorry, we need camera roll permissions to make this work!',
      'You can change photo permissions in Settings',
      [{ text: 'Settings', onPress: () => void openAppSettings() }, { text: 'OK' }],
    )
  }
  return isGranted
}
