/*
 * Decides whether a write in the foreground becomes a user event, records that event, and hands it
 * to the background if it carries data. The first part is synchronous: the patches are made ready
 * to travel, the event gets its extras, a listener for the server's receipt is set, and the event
 * is recorded. Only then does it join the undoable events and go to the queue. One event object
 * takes this whole path, and its id is what the receipt is matched by. `trackUserEvent` takes a
 * shorter one, which ends at the record.
 */
import { foregroundGate } from '#/foundations/portalGate'
import type {
  DataUpdates,
  JsonPatchPair,
  StateUpdateOptions,
  UserEvent,
  UserInteraction,
} from '#/foundations/stateTypes'
import { addUndoableUserEvent, addUserEvent } from '#/store/state/recordedEvents'
import { createUserEvent } from '#/syncing/createUserEvent'
import { background } from '#/syncing/gates/background'
import { BackgroundPortalEvent } from '#/syncing/gates/backgroundPortalEvents'
import { findListChange } from '#/syncing/lists/listChanges'
import { guardPurpose, guardReadingPosition } from '#/syncing/values/guards'
import { leaveRecordsStanding } from '#/syncing/values/records'
import { handleStatePathsThatNeedToBeUpdatedAsAWhole as sendWhole } from '#/syncing/values/sendWhole'

type QueueStateUpdate = (userEvent: UserEvent) => Promise<unknown>

/** What a writer tells after a write: its options, and what the write changed. */
export type SideEffectsOptions = StateUpdateOptions & {
  /**
   * Lets a write count that changed state but has no persistent patch to show for it.
   */
  didChangeAnyState?: boolean
  jsonPatchOperations?: JsonPatchPair
  /**
   * Takes the place of `addUserEvent`, so a caller that passes it has to record the event itself.
   */
  addUserEventToGlobalState?: (
    userEvent: UserEvent,
    options: { correlationId: string | undefined },
  ) => void
  queueStateUpdateFromForeground?: QueueStateUpdate
}

/** Turns a finished write into a user event, and queues it for the server when it carries data. */
export async function handleStateUpdateSideEffects(
  options: SideEffectsOptions,
): Promise<{ userEvent?: UserEvent }> {
  const { userEvent } = handleStateSideEffectsAndCreateUserEvent(options)
  // Taps without changes, and changes that came from the server, stop here: they are recorded, but
  // neither queued nor undoable. If queueing fails, the caller gets the rejection, though the
  // event is already recorded.
  if (userEvent?.dataUpdates) {
    await queueUpdateFromForeground({
      userEvent,
      options,
      queueStateUpdateFromForeground: options.queueStateUpdateFromForeground,
    })
  }
  return { userEvent }
}

/** Runs without a pause, so that the event is recorded before anything else happens. */
export function handleStateSideEffectsAndCreateUserEvent(options: SideEffectsOptions): {
  userEvent?: UserEvent
} {
  const { correlationId, eventName, onSentToServer, userInteraction } = options
  const patches = options.jsonPatchOperations ?? { forward: [], reverse: [] }
  const hasPersistentChanges = patches.forward.length > 0
  // A tap with empty patches gives an event; no interaction, empty patches and no changed state
  // give none. Leaving out `shouldCreateUserEvent` counts as yes.
  const isEventWanted =
    options.shouldCreateUserEvent !== false &&
    (Boolean(userInteraction) || hasPersistentChanges || options.didChangeAnyState === true)
  if (!isEventWanted) {
    return {}
  }

  const userEvent = createUserEvent({
    correlationId,
    dataUpdates:
      hasPersistentChanges && options.shouldNotSendPersistentChangesToServer !== true
        ? createDataUpdatesForEvent(patches, options)
        : undefined,
    eventName,
    userInteraction,
  })
  // Looks at the patches as they were made, because `findListChange` needs their `states`, which
  // the data updates don't keep.
  const listChange = userEvent.dataUpdates && findListChange(patches)
  if (listChange) {
    userEvent.listChange = listChange
  }
  if (options.madeAt) {
    userEvent.madeAt = options.madeAt
  }
  // Set before the event can be queued, so that even a quick receipt finds the listener.
  if (onSentToServer) {
    callOnceWhenSent(userEvent.id, onSentToServer)
  }
  const record = options.addUserEventToGlobalState ?? addUserEvent
  record(userEvent, { correlationId })
  return { userEvent }
}

/**
 * Leaving out `isUndoable` counts as yes. The event joins the undoable ones before the background
 * is called, so it can be undone without waiting for the queue. An explicit undefined for the
 * queue function also picks the default, which lets the caller above pass its option on unchecked.
 */
export function queueUpdateFromForeground({
  userEvent,
  options,
  queueStateUpdateFromForeground = background.queueStateUpdateFromForeground,
}: {
  userEvent: UserEvent
  options: Pick<StateUpdateOptions, 'isUndoable'>
  queueStateUpdateFromForeground?: QueueStateUpdate
}): Promise<unknown> {
  if (options.isUndoable !== false) {
    addUndoableUserEvent(userEvent)
  }
  return queueStateUpdateFromForeground(userEvent)
}

/**
 * A receipt can name many events, and those of others are passed over. The listener goes before
 * the callback runs, so a later receipt with the same id can't call it again.
 */
function callOnceWhenSent(eventId: string, onSentToServer: () => void): void {
  const onUpdatesSent = (sentEventIds: string[]): void => {
    if (sentEventIds.includes(eventId)) {
      foregroundGate.off(BackgroundPortalEvent.UpdatesSent, onUpdatesSent)
      onSentToServer()
    }
  }
  foregroundGate.on(BackgroundPortalEvent.UpdatesSent, onUpdatesSent)
}

/** The patches as they travel: see `syncedValues`. */
export function createDataUpdatesForEvent(
  { forward, reverse, states }: JsonPatchPair,
  { eventName }: Pick<StateUpdateOptions, 'eventName'>,
): Pick<DataUpdates, 'forwardPatch' | 'reversePatch'> {
  let [forwardPatch, reversePatch] = [forward, reverse]
  // Without both states there is nothing to take whole values from, and the patches go on as they
  // are.
  if (states) {
    const [before, after] = [{ persistent: states.before }, { persistent: states.after }]
    forwardPatch = sendWhole({ lastState: before, nextState: after, operations: forward })
    // The states change places, because the reverse patch leads from the later state back to the
    // earlier one.
    reversePatch = sendWhole({ lastState: after, nextState: before, operations: reverse })
  }
  // The guards work one on the other's result. `leaveRecordsStanding` below is given the forward
  // patch from before them, so it doesn't meet the tests they add.
  const guardedPatch = guardPurpose(forwardPatch, states?.after)
  return {
    forwardPatch: guardReadingPosition({ forwardPatch: guardedPatch, reversePatch }, eventName),
    reversePatch: leaveRecordsStanding(reversePatch, forwardPatch),
  }
}

/** Records an event without data; its correlation id groups the writes that follow. */
export function trackUserEvent({
  correlationId,
  eventName,
  userInteraction,
}: {
  correlationId?: string
  eventName: string
  userInteraction: UserInteraction
}): UserEvent {
  // Without a correlation id the event groups under its own id, which the caller can read from the
  // returned event and pass to later writes.
  const userEvent = createUserEvent({ correlationId, eventName, userInteraction })
  addUserEvent(userEvent)
  return userEvent
}

/** Called once at launch, before any other event. */
export function init(): void {
  trackUserEvent({ eventName: 'app-launched', userInteraction: 'unknown' })
}
