import type { Updates } from './types'

/** A browser gets the newest code whenever it loads the app. */
export const getRunningUpdate: Updates['getRunningUpdate'] = () => ({})
export const isUpdateAvailable: Updates['isUpdateAvailable'] = async () => false
export const downloadUpdate: Updates['downloadUpdate'] = async () => false
export const restartWithUpdate: Updates['restartWithUpdate'] = async () => location.reload()
