import { isEqual, partition } from 'lodash-es'
import { getRemovedId } from '#/foundations/recordPaths'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { getPatch } from '#/syncing/background/stateSyncer/oversizedEvents'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { isUndo } from '#/syncing/steeringEvents'
import { findTravel } from '#/syncing/values/findTravel'
import { isHeld } from '#/syncing/values/mergeValues'

/** A tag, a corrected title or the like, or where the document is. */
const canBeLeftOut = ({ path }: JsonPatchOperation): boolean =>
  path.startsWith('/documents/') &&
  (/\/(triage_status|last_status_update)$/.test(path) ||
    findTravel(path.slice(0, path.lastIndexOf('/'))).travel === 'members')

/**
 * The tags, corrections and moves that were taken back before they were sent: in the end, nobody here has done anything
 * to them, so what other devices have done stays.
 */
export class UndoneBeforeSent {
  private readonly known = new Set<string>()

  /**
   * Without them, and without taking back what another device has changed since. `wasTried`: the server may have the
   * event, or get it yet, as a request can be late and an answer lost.
   */
  leaveOut(
    event: UserEvent,
    { state }: ServerState,
    { later, wasTried }: { later: UserEvent[]; wasTried: boolean },
  ): UserEvent {
    const { correlationId, dataUpdates } = event
    if (!dataUpdates) {
      return event
    }
    const { forwardPatch, reversePatch } = dataUpdates
    const getKey = ({ path }: JsonPatchOperation) => `${correlationId} ${path}`
    if (!isUndo(event)) {
      const [undos, others] = partition(
        later.filter((it) => it.correlationId === correlationId),
        isUndo,
      )
      // What is deleted with it, as by a merge of highlights, passes its tags on.
      const isDeletion = [event, ...others].some((it) => getPatch(it).some(getRemovedId))
      const undonePaths = isDeletion ? [] : undos.flatMap(getPatch).map(({ path }) => path)
      const isChangedByOthers = ({ path, value }: JsonPatchOperation) =>
        [value, reversePatch.find((it) => it.path === path)?.value].every(
          (it) => !isEqual(it, getValueAt(state, path)),
        )
      for (const operation of forwardPatch) {
        if (undonePaths.includes(operation.path) && (!wasTried || isChangedByOthers(operation))) {
          this.known.add(getKey(operation))
        }
      }
    }
    const isMadeByOthers = ({ path }: JsonPatchOperation) =>
      isUndo(event) &&
      isHeld(state, path) &&
      !isEqual(reversePatch.find((it) => it.path === path)?.value, getValueAt(state, path))
    return {
      ...event,
      dataUpdates: {
        ...dataUpdates,
        forwardPatch: forwardPatch.filter(
          (it) => !canBeLeftOut(it) || !(this.known.has(getKey(it)) || isMadeByOthers(it)),
        ),
      },
    }
  }
}
