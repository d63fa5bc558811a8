import { Dimensions } from 'react-native'
import { makeLogger } from '#/foundations/logger'
import { device } from '#/platform/device'
import { lockToPortrait, unlockOrientation } from '#/platform/screenOrientation'

const logger = makeLogger('orientation')

export const LANDSCAPE = 'landscape'
export const PORTRAIT = 'portrait'

export function getOrientation(): typeof LANDSCAPE | typeof PORTRAIT {
  const { width, height } = Dimensions.get('window')
  return width > height ? LANDSCAPE : PORTRAIT
}

/** Phones are held upright, tablets as one likes. */
export async function setDefaultOrientation(): Promise<void> {
  if (device.isTablet) {
    unlockOrientation().catch((error) => logger.warn('Could not unlock the orientation', { error }))
  } else {
    await lockToPortrait()
  }
}
