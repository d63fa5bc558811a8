/*
 * Locks the screen upright or frees it again through expo-screen-orientation; a failure there
 * rejects the returned promise.
 */
import { lockAsync, OrientationLock, unlockAsync } from 'expo-screen-orientation'
import type { ScreenOrientation } from './types'

export const lockToPortrait: ScreenOrientation['lockToPortrait'] = () =>
  lockAsync(OrientationLock.PORTRAIT_UP)
export const unlockOrientation: ScreenOrientation['unlockOrientation'] = () => unlockAsync()
