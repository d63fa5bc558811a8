import type { RxDatabase } from 'rxdb'
import { lateBound } from '#/foundations/lateBound'
import type { JsonPatchPair, StateUpdateOptions, UserEvent } from '#/foundations/stateTypes'

/** What the database asks of rooms above it, which provide it at start-up. */

export type HandleStateUpdateSideEffects = (
  options: StateUpdateOptions & { jsonPatchOperations: JsonPatchPair },
) => Promise<{ userEvent?: UserEvent }>

/** Records a change of documents as a user event and queues it for the server. */
export const handleStateUpdateSideEffects = lateBound<HandleStateUpdateSideEffects>(
  'handleStateUpdateSideEffects',
)

/** Shows or hides the screen that covers the app while the database is made anew. */
export const setActiveSchemaMigration = lateBound<(isActive: boolean) => unknown>(
  'setActiveSchemaMigration',
)

/** Feeds the full-text index with the changes of documents. */
export const populateMetadataSearchMiddleware = lateBound<(instance: RxDatabase) => void>(
  'populateMetadataSearchMiddleware',
)

// The database works without these two: nobody covers the screen, nothing is indexed.
setActiveSchemaMigration.register(() => {})
populateMetadataSearchMiddleware.register(() => {})
