import { isEqual } from 'lodash-es'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { findTravel } from '#/syncing/values/findTravel'
import { isHeld } from '#/syncing/values/mergeValues'

const UNDO_EVENT = /^(undo|redo)-/

export const isUndo = ({ name }: UserEvent): boolean => UNDO_EVENT.test(name)

/** A tag, a corrected title or the like. */
const isMemberOfDocument = ({ path }: JsonPatchOperation): boolean =>
  path.startsWith('/documents/') &&
  findTravel(path.slice(0, path.lastIndexOf('/'))).travel === 'members'

/**
 * The tags and corrections that were taken back before they were sent: in the end, nobody here has done anything to
 * them, so what other devices have done stays.
 */
export class UndoneBefore {
  private readonly known = new Set<string>()

  /** Without them, and without taking back what another device has changed since. */
  leaveOut(event: UserEvent, { state }: ServerState, later: UserEvent[]): UserEvent {
    const { correlationId, dataUpdates } = event
    if (!dataUpdates) {
      return event
    }
    const getKey = ({ path }: JsonPatchOperation) => `${correlationId} ${path}`
    for (const undo of later.filter((it) => it.correlationId === correlationId && isUndo(it))) {
      for (const operation of undo.dataUpdates?.forwardPatch ?? []) {
        this.known.add(getKey(operation))
      }
    }
    const { forwardPatch, reversePatch } = dataUpdates
    const isMadeByOthers = ({ path }: JsonPatchOperation) =>
      isUndo(event) &&
      isHeld(state, path) &&
      !isEqual(reversePatch.find((it) => it.path === path)?.value, getValueAt(state, path))
    return {
      ...event,
      dataUpdates: {
        ...dataUpdates,
        forwardPatch: forwardPatch.filter(
          (it) => !isMemberOfDocument(it) || !(this.known.has(getKey(it)) || isMadeByOthers(it)),
        ),
      },
    }
  }
}
