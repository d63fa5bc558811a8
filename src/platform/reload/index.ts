import { reloadAppAsync } from 'expo'
import type { IsBuildGone, RestartApp } from './types'

export const restartApp: RestartApp = () => reloadAppAsync()

/** A phone has all of it. */
export const isBuildGone: IsBuildGone = async () => false
