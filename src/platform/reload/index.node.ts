/*
 * In Node a restart rejects, and no build is ever gone.
 */
import type { IsBuildGone, RestartApp } from './types'

export const restartApp: RestartApp = async () => {
  throw new Error('Tests have no app that could start anew')
}

export const isBuildGone: IsBuildGone = async () => false
