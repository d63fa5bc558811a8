import type { RestartApp } from './types'

export const restartApp: RestartApp = () => {
  location.reload()
  // Nothing after the call may run on: the page is about to go.
  return new Promise(() => {})
}
