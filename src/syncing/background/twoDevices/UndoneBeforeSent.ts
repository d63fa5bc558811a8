import { isEqual, omit, partition } from 'lodash-es'
import { getDocumentId, getRemovedId } from '#/foundations/recordPaths'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { getPatch } from '#/syncing/background/stateSyncer/oversizedEvents'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { isListOperation } from '#/syncing/lists/listChanges'
import { isUndo } from '#/syncing/steeringEvents'
import { findTravel } from '#/syncing/values/findTravel'
import { isHeld, isMerged } from '#/syncing/values/mergeValues'

/** A tag, a corrected title or the like, or where the document is; a view, a feed or a setting. */
const canBeLeftOut = (operation: JsonPatchOperation): boolean => {
  const { path } = operation
  const { travel } = findTravel(path.slice(0, path.lastIndexOf('/')))
  return (
    /^\/documents\/[^/]+\/(triage_status|last_status_update)$/.test(path) ||
    travel === 'members' ||
    (travel === 'fields' && !isMerged(operation))
  )
}

/** What a highlight covers. Two texts that both were sent are looked after by `splitExtensions`. */
const COVERED_PATH = /^\/documents\/[^/]+\/(content|html|location|markdown|offset|saved_at)$/

const FOLDER_QUERY = /^\/filteredViews\/[^/]+\/query$/

/** Views also follow the lists that they are in, but their order tells nothing. */
const takesListsBack = ({ listChange: undo }: UserEvent, { listChange }: UserEvent): boolean =>
  isEqual(omit(undo?.before, 'viewIds'), omit(listChange?.after, 'viewIds')) &&
  isEqual(omit(undo?.after, 'viewIds'), omit(listChange?.before, 'viewIds'))

/**
 * What was taken back before it was sent: in the end, nobody here has done anything to it, so what other devices have
 * done stays.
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
    const { correlationId, dataUpdates, listChange } = event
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
      const undonePaths = undos
        .flatMap(getPatch)
        .filter((it) => !isDeletion || !getDocumentId(it))
        .map(({ path }) => path)
      const isChangedByOthers = ({ path, value }: JsonPatchOperation) =>
        [value, reversePatch.find((it) => it.path === path)?.value].every(
          (it) => !isEqual(it, getValueAt(state, path)),
        )
      for (const operation of forwardPatch) {
        if (undonePaths.includes(operation.path) && (!wasTried || isChangedByOthers(operation))) {
          this.known.add(getKey(operation))
        }
      }
      const undoOfLists = listChange && undos.find((it) => takesListsBack(it, event))
      if (undoOfLists && !wasTried) {
        this.known.add(event.id).add(undoOfLists.id)
      }
    }
    const isMadeByOthers = (operation: JsonPatchOperation) =>
      isUndo(event) &&
      getDocumentId(operation) &&
      isHeld(state, operation.path) &&
      !isEqual(
        reversePatch.find((it) => it.path === operation.path)?.value,
        getValueAt(state, operation.path),
      )
    const areListsLeft = this.known.has(event.id)
    return {
      ...event,
      ...(areListsLeft && { listChange: undefined }),
      dataUpdates: {
        ...dataUpdates,
        forwardPatch: forwardPatch.filter((it) =>
          // The view of a folder shows just the feeds that the folder has in the list.
          isListOperation(it) || (listChange && FOLDER_QUERY.test(it.path))
            ? !areListsLeft
            : !(this.known.has(getKey(it)) && (canBeLeftOut(it) || COVERED_PATH.test(it.path))) &&
              !(canBeLeftOut(it) && isMadeByOthers(it)),
        ),
      },
    }
  }
}
