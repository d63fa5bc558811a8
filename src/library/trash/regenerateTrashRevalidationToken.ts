/*
 * Stores a fresh random token, from which TrashView builds a new query.
 */
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { generateRandomToken } from '#/store/state/generateRandomToken'
import { updateState } from '#/store/state/updateState'

/** Makes every count of deleted documents run again. */
export async function regenerateTrashRevalidationToken(
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  // The caller's options are spread first, so they cannot replace the event name or make the
  // change undoable.
  await updateState(
    ({ client }) => {
      client.trashRevalidationToken = generateRandomToken()
    },
    { ...options, eventName: 'regenerate-trash-revalidation-token', isUndoable: false },
  )
}
