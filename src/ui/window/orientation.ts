/*
 * Lets tablets turn freely and locks other devices to portrait. A failed unlock is logged, while a
 * failed lock rejects the returned promise.
 */
import { makeLogger } from '#/foundations/logger'
import { device } from '#/platform/device'
import { lockToPortrait, unlockOrientation } from '#/platform/screenOrientation'

const logger = makeLogger('orientation')

/** Phones are held upright, tablets as one likes. */
export async function setDefaultOrientation(): Promise<void> {
  if (device.isTablet) {
    unlockOrientation().catch((error) => logger.warn('Could not unlock the orientation', { error }))
  } else {
    await lockToPortrait()
  }
}
