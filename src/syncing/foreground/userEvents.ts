import type { ReadingPosition } from '#/foundations/documents/documentTypes'
import { foregroundGate } from '#/foundations/portalGate'
import type {
  DataUpdates,
  JsonPatchOperation,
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

type QueueStateUpdate = (userEvent: UserEvent) => Promise<unknown>

/** What a writer tells after a write: its options, and what the write changed. */
export type SideEffectsOptions = StateUpdateOptions & {
  didChangeAnyState?: boolean
  jsonPatchOperations?: JsonPatchPair
  addUserEventToGlobalState?: (
    userEvent: UserEvent,
    options: { correlationId: string | undefined },
  ) => void
  queueStateUpdateFromForeground?: QueueStateUpdate
}

const READING_PROGRESS_EVENT_NAME = 'document-progress-position-updated'

/** Turns a finished write into a user event, and queues it for the server when it carries data. */
export async function handleStateUpdateSideEffects(
  options: SideEffectsOptions,
): Promise<{ userEvent?: UserEvent }> {
  const { userEvent } = handleStateSideEffectsAndCreateUserEvent(options)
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
  const listChange = userEvent.dataUpdates && findListChange(patches)
  if (listChange) {
    userEvent.listChange = listChange
  }
  if (onSentToServer) {
    callOnceWhenSent(userEvent.id, onSentToServer)
  }
  const record = options.addUserEventToGlobalState ?? addUserEvent
  record(userEvent, { correlationId })
  return { userEvent }
}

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

function callOnceWhenSent(eventId: string, onSentToServer: () => void): void {
  const onUpdatesSent = (sentEventIds: string[]): void => {
    if (sentEventIds.includes(eventId)) {
      foregroundGate.off(BackgroundPortalEvent.UpdatesSent, onUpdatesSent)
      onSentToServer()
    }
  }
  foregroundGate.on(BackgroundPortalEvent.UpdatesSent, onUpdatesSent)
}

/**
 * Reading progress made offline may reach the server after deeper progress made elsewhere. The
 * server therefore applies it only where the stored depth is below the new one.
 */
export function createDataUpdatesForEvent(
  patches: JsonPatchPair,
  { eventName }: Pick<StateUpdateOptions, 'eventName'>,
): Pick<DataUpdates, 'forwardPatch' | 'reversePatch'> {
  const guard = eventName === READING_PROGRESS_EVENT_NAME ? patches.forward.flatMap(guardDepth) : []
  return { forwardPatch: [...guard, ...patches.forward], reversePatch: patches.reverse }
}

/** A first position may be at the very top, and still is one where the server has none. */
const LEAST_DEPTH_LIMIT = 0.000_001

function guardDepth({ path, value }: JsonPatchOperation): JsonPatchOperation[] {
  const [depthPath, depth] = path.endsWith('/readingPosition')
    ? [`${path}/scrollDepth`, (value as ReadingPosition | null | undefined)?.scrollDepth]
    : [path, value]
  return depthPath.endsWith('/readingPosition/scrollDepth') && typeof depth === 'number'
    ? [{ op: 'test', path: depthPath, value: `<${Math.max(depth, LEAST_DEPTH_LIMIT)}` }]
    : []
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
  const userEvent = createUserEvent({ correlationId, eventName, userInteraction })
  addUserEvent(userEvent)
  return userEvent
}

/** Called once at launch, before any other event. */
export function init(): void {
  trackUserEvent({ eventName: 'app-launched', userInteraction: 'unknown' })
}
