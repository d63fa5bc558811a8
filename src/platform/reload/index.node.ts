import type { RestartApp } from './types'

export const restartApp: RestartApp = async () => {
  throw new Error('Tests have no app that could start anew')
}
