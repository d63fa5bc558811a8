/*
 * Keeps the list of recent tag names in the global state. Both functions clean the names, drop
 * invalid ones and compare with the current list first, so that a call without effect makes no
 * state update and returns an empty result.
 */
import { cleanAndValidateTagName } from '#/foundations/documents/tagNames'
import type { StateUpdateOptionsWithoutEventName, UserEvent } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/** The names used last, newest first; the tag pickers offer them at the top. */

const keepValidTagNames = (names: string[]): string[] =>
  names.flatMap((name) => cleanAndValidateTagName(name).cleanTagName ?? [])

export async function addTagNamesToRecentlyUsedTags(
  names: string[],
  options: StateUpdateOptionsWithoutEventName,
): Promise<{ userEvent?: UserEvent }> {
  const validNames = [...new Set(keepValidTagNames(names))]
  const { tagNamesUsedRecently } = globalState.getState()
  // Compares with the head of the list only. With a, b stored, adding a writes nothing, while
  // adding b moves it forward. No valid names at all counts as a match too.
  if (validNames.every((name, index) => tagNamesUsedRecently[index] === name)) {
    return {}
  }
  return updateState(
    (state) => {
      // Letters must match exactly here, so News and news can stand side by side.
      state.tagNamesUsedRecently = [
        ...validNames,
        ...state.tagNamesUsedRecently.filter((name) => !validNames.includes(name)),
      ]
    },
    { ...options, eventName: 'recently-used-tag-names-added' },
  )
}

export async function removeTagNamesFromRecentlyUsedTags(
  names: string[],
  options: StateUpdateOptionsWithoutEventName,
): Promise<{ userEvent?: UserEvent }> {
  const validNames = keepValidTagNames(names)
  const isInList = (name: string) => validNames.includes(name)
  if (!globalState.getState().tagNamesUsedRecently.some(isInList)) {
    return {}
  }
  return updateState(
    (state) => {
      state.tagNamesUsedRecently = state.tagNamesUsedRecently.filter((name) => !isInList(name))
    },
    { ...options, eventName: 'recently-used-tag-names-removed' },
  )
}
