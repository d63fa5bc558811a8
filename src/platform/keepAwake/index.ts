/*
 * Keeps the screen on until the returned function is called. Each call has its own tag, so ending
 * one leaves the others in force, and the release waits for the activation so that it can't
 * overtake it.
 */
import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import type { KeepAwake } from './types'

let lastTag = 0

export const keepAwake: KeepAwake = () => {
  const tag = `ombrel-${++lastTag}`
  const activated = activateKeepAwakeAsync(tag)
  return () => void activated.then(() => deactivateKeepAwake(tag))
}
