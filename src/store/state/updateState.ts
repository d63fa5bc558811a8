import { produce } from 'immer'
import { isEqual } from 'lodash-es'
import { tellIfAskedFor } from '#/database/upperRoomCalls'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { makeLogger } from '#/foundations/logger'
import type { JsonPatchPair, StateUpdateOptions, UserEvent } from '#/foundations/stateTypes'
import { saveClientState } from '#/store/state/clientStateSaving'
import { globalState } from '#/store/state/globalState'
import { diffPersistentState } from '#/store/state/persistentDiff'
import { addUserEvent } from '#/store/state/recordedEvents'
import type { ClientState, GlobalState } from '#/store/state/stateTree'
import {
  handleStateSideEffectsAndCreateUserEvent,
  queueUpdateFromForeground,
} from '#/store/syncingCalls'

const logger = makeLogger('models')

/** Thrown by an updater to abandon its write. */
export class CancelStateUpdate extends Error {
  override name = 'CancelStateUpdate'
}

/** Changes the draft of the state that it is given, in place. */
export type StateUpdater = (state: GlobalState) => void

/**
 * The one way to write the store. The change is installed at once; what it changed in `persistent`
 * becomes a user event that can be undone and is sent to the server, which the promise waits for.
 */
export async function updateState(
  updater: StateUpdater,
  options: StateUpdateOptions,
): Promise<{ userEvent?: UserEvent }> {
  const lastState = globalState.getState()
  let nextState: GlobalState
  try {
    nextState = produce(lastState, (draft) => void updater(draft))
  } catch (error) {
    if (error instanceof CancelStateUpdate) {
      return {}
    }
    throw error
  }

  if (isDevOrTest && isEqual(lastState, nextState)) {
    logger.warn('updateState: state unchanged in set()', { eventName: options.eventName })
  }

  const didChangeAnyState = nextState !== lastState
  if (didChangeAnyState) {
    globalState.setState(nextState, true)
  }

  let recordedEvent: UserEvent | undefined
  const { userEvent } = handleStateSideEffectsAndCreateUserEvent({
    ...options,
    didChangeAnyState,
    jsonPatchOperations: makePatches(lastState, nextState),
    addUserEventToGlobalState: (event) => {
      recordedEvent = event
    },
  })
  if (recordedEvent) {
    addUserEvent(recordedEvent)
  }

  if (nextState.clientStateLoaded && !isEqual(lastState.client, nextState.client)) {
    saveClientState()
  }
  if (userEvent?.dataUpdates) {
    try {
      await queueUpdateFromForeground({ userEvent, options })
    } catch (error) {
      tellIfAskedFor(error, options)
      throw error
    }
  }
  return { userEvent }
}

globalState.setState({ update: updateState })

function makePatches(lastState: GlobalState, nextState: GlobalState): JsonPatchPair | undefined {
  const [before, after] = [lastState.persistent, nextState.persistent]
  const forward = diffPersistentState(before, after)
  return forward.length > 0
    ? { forward, reverse: diffPersistentState(after, before), states: { before, after } }
    : undefined
}

/** Sets one top-level key; equal values leave no trace. */
export function updatePropertyInState<Key extends keyof GlobalState>(
  key: Key,
  value: GlobalState[Key],
  options: StateUpdateOptions,
): Promise<{ userEvent?: UserEvent }> {
  return updateState((state) => setUnlessEqual(state, key, value), options)
}

/** Sets one of the device's settings; equal values leave no trace. */
export function updatePropertyInClientState<Key extends keyof ClientState>(
  key: Key,
  value: ClientState[Key],
  options: StateUpdateOptions,
): Promise<{ userEvent?: UserEvent }> {
  return updateState((state) => setUnlessEqual(state.client, key, value), options)
}

function setUnlessEqual<Target extends object, Key extends keyof Target>(
  target: Target,
  key: Key,
  value: Target[Key],
): void {
  if (isEqual(target[key], value)) {
    throw new CancelStateUpdate()
  }
  target[key] = value
}

export function isStaffProfile(state: GlobalState): boolean {
  return state.client.profile?.is_staff ?? false
}

export function useIsStaffProfile(): boolean {
  return globalState(isStaffProfile)
}

/** Whether lists must not keep their results on the device from one start to the next. */
export function getDisablePersistentQueryCache(state: GlobalState): boolean {
  return state.client.profile?.disable_persistent_query_cache ?? true
}

export function useDisablePersistentQueryCache(): boolean {
  return globalState(getDisablePersistentQueryCache)
}
