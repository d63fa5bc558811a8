/*
 * Writes the progress fields that screens read from the shared state, each through
 * `updatePropertyInState` or `updateState`. The options come from `optionsFor`, so no write here
 * can be undone or counts as an interaction of the person. The number of documents added grows by
 * increments, while the total is replaced whole, as text.
 */
import type { PersistentStateLoadingState } from '#/foundations/documents/documentEnums'
import type { StateUpdateOptions } from '#/foundations/stateTypes'
import { updatePropertyInState, updateState } from '#/store/state/updateState'

/** How far loading and syncing are, for the screens that show it. */

const optionsFor = (eventName: string): StateUpdateOptions => ({
  eventName,
  isUndoable: false,
  userInteraction: null,
})

/**
 * `setUpStateTree` sets the start and the failure through this; `initPersistentState` writes
 * `Done` itself, in the same update as the loaded state.
 */
export async function setCurrentPersistentStateLoadingState(
  loadingState: PersistentStateLoadingState,
): Promise<void> {
  await updatePropertyInState(
    'persistentStateLoadingState',
    loadingState,
    optionsFor('persistent-state-loading-state-updated'),
  )
}

/** `count` ends with "+" while more pages follow. */
export async function setPersistentStateTotalDocumentsToAddCount(count: string): Promise<void> {
  await updatePropertyInState(
    'persistentStateTotalDocumentsToAddCount',
    count,
    optionsFor('persistent-state-loading-state-total-document-count-updated'),
  )
}

/**
 * Adds to the count instead of setting it: 50 and then 30 give 80, so a batch must be reported
 * once.
 */
export async function incrementPersistentStateLoadedDocumentCountByN(n: number): Promise<void> {
  await updateState((state) => {
    state.persistentStateNumberOfDocumentsAdded += n
  }, optionsFor('persistent-state-loading-state-total-document-count-updated'))
}

/** A download that is begun again counts from the start. */
export async function resetDownloadProgress(): Promise<void> {
  // Both fields change in one update, so no screen sees the new count beside the old total.
  await updateState((state) => {
    state.persistentStateNumberOfDocumentsAdded = 0
    state.persistentStateTotalDocumentsToAddCount = '0'
  }, optionsFor('persistent-state-loading-state-total-document-count-updated'))
}

export async function setAreServerUpdatesBeingAppliedToForeground(
  areBeingApplied: boolean,
): Promise<void> {
  await updatePropertyInState(
    'areServerUpdatesBeingAppliedToForeground',
    areBeingApplied,
    optionsFor('are-server-updates-being-applied-to-foreground-updated'),
  )
}

export async function setAreServerUpdatesBeingFetchedByUser(
  areBeingFetched: boolean,
): Promise<void> {
  await updatePropertyInState(
    'areServerUpdatesBeingFetchedByUser',
    areBeingFetched,
    optionsFor('are-server-updates-being-fetched-updated'),
  )
}
