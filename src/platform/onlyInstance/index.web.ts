import { isBuildGone, restartApp } from '../reload'
import type { BecomeOnlyInstance } from './types'

/** The page before may let go a moment after this one starts. */
const GRACE_MS = 700
/** After a reload it is most likely that page which is in the way, however slow it is to go. */
const GRACE_AFTER_RELOAD_MS = 5000

declare global {
  interface Window {
    /** Asked for by `public/index.html`; missing where browsers keep no files. */
    whenOnlyInstance?: Promise<void>
  }
}

function getGrace(): number {
  const [navigation] = performance.getEntriesByType('navigation')
  const isReload = (navigation as PerformanceNavigationTiming | undefined)?.type === 'reload'
  return isReload ? GRACE_AFTER_RELOAD_MS : GRACE_MS
}

export const becomeOnlyInstance: BecomeOnlyInstance = async (onWait) => {
  if (!window.whenOnlyInstance) {
    throw new Error('Open Ombrel under https, or on this machine under http://127.0.0.1.')
  }
  let hasWaited = false
  const waiting = setTimeout(() => {
    hasWaited = true
    onWait()
  }, getGrace())
  await window.whenOnlyInstance
  clearTimeout(waiting)
  if (hasWaited && (await isBuildGone())) {
    await restartApp()
  }
}
