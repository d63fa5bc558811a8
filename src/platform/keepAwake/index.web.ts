import type { KeepAwake } from './types'

export const keepAwake: KeepAwake = () => {
  let isWanted = true
  let lock: WakeLockSentinel | undefined

  // The browser takes the lock back whenever the page is hidden.
  const request = async () => {
    if (!isWanted || document.visibilityState !== 'visible') return
    // Refused on a low battery, missing in some browsers: the screen then goes dark as usual.
    lock = await navigator.wakeLock?.request('screen').catch(() => undefined)
    if (!isWanted) await lock?.release()
  }
  document.addEventListener('visibilitychange', request)
  void request()

  return () => {
    isWanted = false
    document.removeEventListener('visibilitychange', request)
    void lock?.release()
  }
}
