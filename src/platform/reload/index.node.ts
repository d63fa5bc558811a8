import type { RestartApp } from './types'

let restart: RestartApp | undefined

/** A test says how its app starts anew, usually by loading the modules again. */
export function setRestart(newRestart: RestartApp) {
  restart = newRestart
}

export const restartApp: RestartApp = async () => {
  if (!restart) throw new Error('This test did not say how to restart the app')
  await restart()
}
