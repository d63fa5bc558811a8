import type { RxDatabase } from 'rxdb'
import { lateBound } from '#/foundations/lateBound'
import type { JsonPatchPair, StateUpdateOptions, UserEvent } from '#/foundations/stateTypes'

/** What the database asks of rooms above it, which provide it at start-up. */

export type HandleStateUpdateSideEffects = (
  options: StateUpdateOptions & {
    jsonPatchOperations: JsonPatchPair
    queueStateUpdateFromForeground: (userEvent: UserEvent) => Promise<void>
  },
) => Promise<{ userEvent?: UserEvent }>

/**
 * Records a change of documents as a user event and hands it to the given queue, if the server is to
 * know of it. Called while the change is being stored, so it must not ask anything of the database.
 */
export const handleStateUpdateSideEffects = lateBound<HandleStateUpdateSideEffects>(
  'handleStateUpdateSideEffects',
)

/** Told of each event that was put into the server's queue together with a change of documents. */
export const onUserEventQueued = lateBound<(userEvent: UserEvent) => void>('onUserEventQueued')

/** Tells a person that what they have just done could not be stored. */
export const tellOfFailedWrite = lateBound<(error: unknown) => void>('tellOfFailedWrite')

/** What people do can be undone. Of the rest, such as a place in a text, they need not hear. */
export function tellIfAskedFor(
  error: unknown,
  { isUndoable, userInteraction }: Partial<StateUpdateOptions>,
): void {
  if (userInteraction && isUndoable !== false) {
    tellOfFailedWrite(error)
  }
}

/** Hears why the database could not answer; of a damaged file a person is told, as it shows less than they have. */
export const onFailedOperation = lateBound<(error: unknown) => void>('onFailedOperation')

/** Some of the changes that the server doesn't have yet can't be read any more. Resolves once the person knows. */
export const tellOfLostChanges = lateBound<() => Promise<void>>('tellOfLostChanges')

/** Shows or hides the screen that covers the app while the database is made anew. */
export const setActiveSchemaMigration = lateBound<(isActive: boolean) => unknown>(
  'setActiveSchemaMigration',
)

/** Feeds the full-text index with the changes of documents. */
export const populateMetadataSearchMiddleware = lateBound<(instance: RxDatabase) => void>(
  'populateMetadataSearchMiddleware',
)

// The database works without these: nobody counts, nobody hears of a failure, nobody covers the screen, nothing is indexed.
onUserEventQueued.register(() => {})
tellOfFailedWrite.register(() => {})
onFailedOperation.register(() => {})
tellOfLostChanges.register(async () => {})
setActiveSchemaMigration.register(() => {})
populateMetadataSearchMiddleware.register(() => {})
