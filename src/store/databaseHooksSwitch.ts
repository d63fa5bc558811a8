import { updateState } from '#/store/state/updateState'

/** Before the local data goes: no screen may query a database that is being removed. */
export async function setAreAllDatabaseHooksDisabled(areDisabled: boolean): Promise<void> {
  await updateState(
    (state) => {
      state.areAllDatabaseHooksDisabled = areDisabled
    },
    {
      eventName: 'areAllDatabaseHooksDisabled-updated',
      isUndoable: false,
      shouldCreateUserEvent: false,
      userInteraction: 'unknown',
    },
  )
}
