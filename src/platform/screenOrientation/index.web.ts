import type { ScreenOrientation } from './types'

/** A browser window has the shape that the person gives it. */
export const lockToPortrait: ScreenOrientation['lockToPortrait'] = async () => {}
export const unlockOrientation: ScreenOrientation['unlockOrientation'] = async () => {}
