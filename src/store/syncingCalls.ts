import { lateBound } from '#/foundations/lateBound'
import type {
  JsonPatchPair,
  StateUpdateOptions,
  UserEvent,
  UserInteraction,
} from '#/foundations/stateTypes'

/** What the store asks of the syncing room, which provides it at start-up. */

/** Decides whether a write becomes a user event, and makes the event. */
export const handleStateSideEffectsAndCreateUserEvent = lateBound<
  (
    options: StateUpdateOptions & {
      didChangeAnyState: boolean
      jsonPatchOperations?: JsonPatchPair
      addUserEventToGlobalState: (userEvent: UserEvent) => void
    },
  ) => { userEvent?: UserEvent }
>('handleStateSideEffectsAndCreateUserEvent')

/** Puts an event with data on the undo list and on its way to the server. */
export const queueUpdateFromForeground = lateBound<
  (update: { userEvent: UserEvent; options: StateUpdateOptions }) => Promise<unknown>
>('queueUpdateFromForeground')

/** Loads documents' contents into the store; answers arrive there. */
export const fetchDocumentContent =
  lateBound<(docIds: string[], force?: boolean) => unknown>('fetchDocumentContent')

export const undoDocumentAction =
  lateBound<(userEventId: string, userInteraction: UserInteraction) => Promise<void>>(
    'undoDocumentAction',
  )
