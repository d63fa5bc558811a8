import { isEqual } from 'lodash-es'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { findTravel } from '#/syncing/values/findTravel'
import { isHeld } from '#/syncing/values/mergeValues'

export const UNDO_EVENT = /^(undo|redo)-/

/** A tag, a corrected title or the like. */
const isMemberOfDocument = ({ path }: JsonPatchOperation): boolean =>
  path.startsWith('/documents/') &&
  findTravel(path.slice(0, path.lastIndexOf('/'))).travel === 'members'

/**
 * Without the tags and corrections that were taken back before they were sent, and without taking back what another
 * device has changed since: in the end, nobody here has done anything to them.
 */
export function leaveOutUndone(
  event: UserEvent,
  { state }: ServerState,
  later: UserEvent[] = [],
): UserEvent {
  if (!event.dataUpdates) {
    return event
  }
  const { forwardPatch, reversePatch } = event.dataUpdates
  const isUndo = UNDO_EVENT.test(event.name)
  const undonePaths = later
    .filter((it) => it.correlationId === event.correlationId && UNDO_EVENT.test(it.name))
    .flatMap(({ dataUpdates }) => dataUpdates?.forwardPatch ?? [])
    .map(({ path }) => path)
  const isMadeByOthers = ({ path }: JsonPatchOperation) =>
    isUndo &&
    isHeld(state, path) &&
    !isEqual(reversePatch.find((it) => it.path === path)?.value, getValueAt(state, path))
  return {
    ...event,
    dataUpdates: {
      ...event.dataUpdates,
      forwardPatch: forwardPatch.filter(
        (it) => !isMemberOfDocument(it) || !(undonePaths.includes(it.path) || isMadeByOthers(it)),
      ),
    },
  }
}
