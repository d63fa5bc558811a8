import type { BecomeOnlyInstance } from './types'

/** The page before may let go a moment after this one starts. */
const GRACE_MS = 700
/** After a reload it is most likely that page which is in the way, however slow it is to go. */
const GRACE_AFTER_RELOAD_MS = 5000

function getGrace(): number {
  const [navigation] = performance.getEntriesByType('navigation')
  const isReload = (navigation as PerformanceNavigationTiming | undefined)?.type === 'reload'
  return isReload ? GRACE_AFTER_RELOAD_MS : GRACE_MS
}

export const becomeOnlyInstance: BecomeOnlyInstance = (onWait) =>
  new Promise((resolve, reject) => {
    if (!navigator.locks) {
      reject(new Error('Open Ombrel under https, or on this machine under http://127.0.0.1.'))
      return
    }
    const waiting = setTimeout(onWait, getGrace())
    void navigator.locks.request('ombrel', () => {
      clearTimeout(waiting)
      resolve()
      // Held until the tab is closed.
      return new Promise(() => {})
    })
  })
