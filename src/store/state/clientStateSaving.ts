import { makeLogger } from '#/foundations/logger'
import { foregroundGate } from '#/foundations/portalGate'
import { globalState } from '#/store/state/globalState'

const logger = makeLogger('models')

let isSaving = false
let hasChanged = false

/**
 * Saves the settings of this device as they stand. One write at a time, and the last one always has
 * the newest settings: a quick series of changes costs two writes.
 */
export async function saveClientState(): Promise<void> {
  hasChanged = true
  if (isSaving) {
    return
  }
  isSaving = true
  while (hasChanged) {
    hasChanged = false
    try {
      await foregroundGate.methods.setCacheItem('clientData', globalState.getState().client)
    } catch (error) {
      // The next change saves everything again.
      logger.error('Could not save the settings of this device', { error: String(error) })
    }
  }
  isSaving = false
}
