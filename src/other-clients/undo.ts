/*
 * Takes back the newest document change, applies an undone one again, and keeps the short-lived
 * flag that an undo is on offer. Undone events wait in recentUndoneUserEvents, and a redo removes
 * its event from there. Undo and redo of the last action pass fixed event names, by which the next
 * redo tells whether anything else came between.
 */
import { remove } from 'lodash-es'
import type { UserInteraction } from '#/foundations/stateTypes'
import {
  getRecentUserEventsWithDataUpdates,
  recentUndoneUserEvents,
  userEventsState,
} from '#/store/state/recordedEvents'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'
import { updateAllStateUsingJsonPatchOperations } from '#/syncing/foreground/jsonPatches'
import { fitToDevice, restoreHeldDocuments, undoDocumentAction } from '#/syncing/foreground/undo'

const UNDO_LAST_EVENT_NAME = 'undo-last-document-action'

const REDO_LAST_EVENT_NAME = 'redo-last-document-action'

const CAN_UNDO_MS = 5000

/** Applies one undone event again, not the whole action that it belonged to. */
export async function redoDocumentAction(
  eventId: string,
  userInteraction: UserInteraction,
  eventName = 'redo-action',
): Promise<void> {
  // Takes the event out of the shared list in place, so a second redo with the same id throws.
  const [userEvent] = remove(recentUndoneUserEvents, ({ id }) => id === eventId)
  if (!userEvent) {
    throw new Error('No such event exists')
  }
  const options = { correlationId: userEvent.correlationId, eventName, userInteraction }
  const patch = await fitToDevice(userEvent, userEvent.listChange)
  await updateAllStateUsingJsonPatchOperations({
    operations: await restoreHeldDocuments(patch, options),
    canModifyOperations: true,
    // Raises the flag in the same update as the patch; no timer is started here.
    extraStateChanger: (state) => {
      state.canUndoAction = true
    },
    ...options,
  })
}

export async function undoLastDocumentAction(userInteraction: UserInteraction): Promise<void> {
  const newest = getRecentUserEventsWithDataUpdates().at(-1)
  if (newest) {
    await undoDocumentAction(newest.id, userInteraction, UNDO_LAST_EVENT_NAME)
  }
}

export async function redoLastDocumentAction(userInteraction: UserInteraction): Promise<void> {
  const newest = recentUndoneUserEvents.at(-1)
  if (!newest) {
    return
  }
  const lastEventName = userEventsState.getState().userEvents.at(-1)?.name
  // A redo's own name counts as well, so two undos can be followed by two redos.
  if (lastEventName !== UNDO_LAST_EVENT_NAME && lastEventName !== REDO_LAST_EVENT_NAME) {
    // Something else has happened since: what was undone before it no longer fits.
    recentUndoneUserEvents.length = 0
    return
  }
  await redoDocumentAction(newest.id, userInteraction, REDO_LAST_EVENT_NAME)
}

/**
 * Shared by all calls, so that at most the latest offer is counting down.
 */
let canUndoTimer: ReturnType<typeof setTimeout> | undefined

/** True falls back to false by itself. */
export async function setCanUndoAction(canUndoAction: boolean): Promise<void> {
  clearTimeout(canUndoTimer)
  // Creates no user event: one with this name as the newest would make redoLastDocumentAction
  // empty its list.
  await updateState(
    (state) => {
      if (canUndoAction) {
        // Has to come before the check below, which throws when the flag is already true. Calls at
        // 0 and 3 seconds thus end the offer at 8 seconds, not at 5.
        canUndoTimer = setTimeout(() => setCanUndoAction(false), CAN_UNDO_MS)
      }
      if (state.canUndoAction === canUndoAction) {
        throw new CancelStateUpdate()
      }
      state.canUndoAction = canUndoAction
    },
    { eventName: 'can-undo-action', shouldCreateUserEvent: false, userInteraction: 'unknown' },
  )
}
