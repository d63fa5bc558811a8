import { delay } from '#/foundations/delay'
import { networkDetector } from '#/foundations/network/networkDetector'
import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { backgroundGate } from '#/foundations/portalGate'
import type { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'
import { foreground } from '#/syncing/gates/foreground'

/** What the syncer needs of the world around it. */
export interface Surroundings {
  now: () => number
  wait: (ms: number) => Promise<void>
  isOnline: () => boolean
  getServerBaseUrl: () => string
  requestWithAuth: (url: string, init: RequestInit) => Promise<Response>
  /** A push is given up after this time, and so is a page of a pull that hasn't begun, or ended, by then. */
  requestTimeLimitMs: number
  emit: (eventName: BackgroundPortalEvent, argument?: unknown) => void
  foreground: Pick<
    typeof foreground,
    | 'downloadFile'
    | 'getCurrentPersistentStateWithDocuments'
    | 'onBackgroundStateUpdates'
    | 'onConsumeServerToForegroundUpdatesFinished'
    | 'runForegroundStateChecksum'
    | 'searchInit'
    | 'searchUpsertDocuments'
    | 'setAreServerChangesBeingAppliedToForeground'
    | 'updatePersistentStateLoadedDocumentCountByN'
    | 'updatePersistentStateLoadingState'
    | 'updatePersistentStateTotalNumberOfDocumentsToLoad'
  >
}

export const realSurroundings: Surroundings = {
  now: () => Date.now(),
  wait: delay,
  isOnline: () => networkDetector.isOnline,
  getServerBaseUrl,
  requestWithAuth,
  requestTimeLimitMs: 120_000,
  emit: (eventName, argument) => void backgroundGate.emit(eventName, argument),
  foreground,
}
