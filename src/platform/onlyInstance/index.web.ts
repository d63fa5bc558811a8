import type { BecomeOnlyInstance } from './types'

/** After a reload, the page before lets go a moment after this one starts. */
const GRACE_MS = 700

export const becomeOnlyInstance: BecomeOnlyInstance = (onWait) =>
  new Promise((resolve, reject) => {
    if (!navigator.locks) {
      reject(new Error('Open Ombrel under https, or on this machine under http://127.0.0.1.'))
      return
    }
    const waiting = setTimeout(onWait, GRACE_MS)
    void navigator.locks.request('ombrel', () => {
      clearTimeout(waiting)
      resolve()
      // Held until the tab is closed.
      return new Promise(() => {})
    })
  })
