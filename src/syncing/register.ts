/*
 * Fills the slots that the database and the store hold open with the handlers of syncing, and
 * serves its foreground and background methods through their gates. What happens in those two
 * layers reaches syncing through these slots.
 */
import {
  handleStateUpdateSideEffects as databaseSideEffects,
  tellOfLostChanges as databaseTellOfLostChanges,
  onFailedOperation,
  onUserEventQueued,
} from '#/database/upperRoomCalls'
import { backgroundGate, foregroundGate } from '#/foundations/portalGate'
import { DiskImageMalformedError } from '#/platform/sqlite/errors'
import * as storeCalls from '#/store/syncingCalls'
import { backgroundMethods } from '#/syncing/background/backgroundMethods'
import { followContents } from '#/syncing/background/contentLoading'
import { findStateSyncer } from '#/syncing/background/currentSyncer'
import { fetchDocumentContent, followLateContents } from '#/syncing/foreground/documentContent'
import { foregroundMethods } from '#/syncing/foreground/foregroundMethods'
import {
  tellOfDamagedLibrary,
  tellOfLostChanges,
} from '#/syncing/foreground/startUp/damagedLibrary'
import { undoDocumentAction } from '#/syncing/foreground/undo'
import {
  handleStateSideEffectsAndCreateUserEvent,
  handleStateUpdateSideEffects,
  queueUpdateFromForeground,
} from '#/syncing/foreground/userEvents'

/** Gives the rooms below what they ask of this one. Called once, before anything else starts. */
export function registerSyncing(): void {
  foregroundGate.serve(foregroundMethods)
  backgroundGate.serve(backgroundMethods)
  followContents()
  followLateContents()

  // On the left stands the slot, in the brackets the function that fills it. Both often have the
  // same name, hence the renamed imports from the database and the `storeCalls` prefix further
  // down.
  databaseSideEffects.register(handleStateUpdateSideEffects)
  // A syncer that starts later counts the queue itself.
  onUserEventQueued.register((event) => findStateSyncer()?.onUpdateQueued(event))
  // Every failed operation comes by here, but only a malformed disk image makes the library count
  // as damaged; other errors are passed over.
  onFailedOperation.register((error) => {
    if (error instanceof DiskImageMalformedError) {
      tellOfDamagedLibrary()
    }
  })
  databaseTellOfLostChanges.register(tellOfLostChanges)
  storeCalls.handleStateSideEffectsAndCreateUserEvent.register(
    handleStateSideEffectsAndCreateUserEvent,
  )
  storeCalls.queueUpdateFromForeground.register(queueUpdateFromForeground)
  storeCalls.fetchDocumentContent.register(fetchDocumentContent)
  storeCalls.undoDocumentAction.register(undoDocumentAction)
}
