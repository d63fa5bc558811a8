import { groupBy, isEqual } from 'lodash-es'
import { getDocumentId, getRemovedId } from '#/foundations/recordPaths'
import type { PersistentStateWithDocuments, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import type { Comparison } from '#/syncing/background/twoDevices/findCorrection'
import {
  listChangedMeanwhile,
  withChildren,
} from '#/syncing/background/twoDevices/limitCollectiveChange'
import type { Known } from '#/syncing/background/twoDevices/listOvertaken'
import type { ServerState } from '#/syncing/background/twoDevices/ServerState'
import { getOrigin, RESTORING_EVENT } from '#/syncing/steeringEvents'

type Server = ServerState<PersistentStateWithDocuments>
type Held = Known & Pick<Comparison, 'deletedSincePull'>

/**
 * The documents of changes that stayed as another device had left them. The undo would take back what that one did.
 */
export class LeftAlone {
  /** By the correlation id, which an undo shares. It is offered for seconds, so they needn't outlive the app. */
  private readonly idsByAction = new Map<string, Set<string>>()

  /** The event belongs to an action that has left documents alone, or undoes one. */
  concerns({ correlationId }: UserEvent): boolean {
    return this.idsByAction.has(correlationId)
  }

  /** Before the event is sent. */
  note(event: UserEvent, { state, documents }: Server, held: Held): void {
    const { correlationId, dataUpdates, name } = event
    if (!dataUpdates) {
      return
    }
    const operations = groupBy(dataUpdates.forwardPatch, getDocumentId)
    // It is sent again where the answer was lost.
    const hasArrived = (id: string) =>
      operations[id]?.every(({ op, path, value }) =>
        isEqual(getValueAt(state, path), op === 'remove' ? undefined : value),
      )
    const changed = listChangedMeanwhile(event, state, held).filter((id) => !hasArrived(id))
    // Posts are deleted with their feed, what hangs on them is not: each is asked for itself.
    const deleted = dataUpdates.forwardPatch
      .flatMap((it) => getRemovedId(it) ?? [])
      .filter(
        (id) => getOrigin(name) && documents[id]?.deleted_at && !held.deletedSincePull.includes(id),
      )
    if (changed.length + deleted.length > 0) {
      const known = this.idsByAction.get(correlationId) ?? []
      const ids = [...known, ...withChildren(changed, held.deletedCopies), ...deleted]
      this.idsByAction.set(correlationId, new Set(ids))
    }
  }

  /** The undo without them. */
  limitUndo(event: UserEvent, { documents }: Server): UserEvent {
    const ids = this.idsByAction.get(event.correlationId)
    if (!ids || !event.dataUpdates || !RESTORING_EVENT.test(event.name)) {
      return event
    }
    const { forwardPatch, reversePatch } = event.dataUpdates
    const isLeftAlone = (id = '') => ids.has(id)
    return {
      ...event,
      dataUpdates: {
        ...event.dataUpdates,
        forwardPatch: [
          ...forwardPatch.filter((it) => !isLeftAlone(getDocumentId(it))),
          // Written as it was: this device's next pull brings back only what has changed.
          ...reversePatch.filter((it) => {
            const id = getDocumentId(it)
            return isLeftAlone(id) && !documents[id!]
          }),
        ],
      },
    }
  }
}
