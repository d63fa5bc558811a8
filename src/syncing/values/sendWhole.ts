/*
 * Turns patch operations on parts of a value into one operation on the value itself, where two
 * devices' parts must not mix. Each path is looked up with findTravel, and operations on other
 * values pass unchanged in their place. For the rest, the value is read from the next state and
 * not from the operation, and a partner value it must not part from is written from that same
 * state.
 */
import { deepClone } from 'fast-json-patch'
import type { ChangedState, JsonPatchOperation } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { findTravel } from '#/syncing/values/findTravel'
import type { Travel } from '#/syncing/values/syncedValues'

interface States {
  lastState: { persistent: ChangedState }
  nextState: { persistent: ChangedState }
}

/** Puts one operation in the place of all those on parts of a value that travels whole. */
export function handleStatePathsThatNeedToBeUpdatedAsAWhole({
  operations,
  ...states
}: States & { operations: JsonPatchOperation[] }): JsonPatchOperation[] {
  // Shared by all operations of one call: the second change within the same ttsPosition, or one in
  // a partner already written along, adds nothing more.
  const sentPaths = new Set<string>()
  return operations.flatMap((operation) => {
    const { travel, valuePath } = findTravel(operation.path)
    if (!isWhole(travel)) {
      return [operation]
    }
    const paths = [valuePath, ...findCompanion(travel, valuePath, states)].filter(
      (path) => !sentPaths.has(path),
    )
    return paths.flatMap((path) => {
      sentPaths.add(path)
      return writeValue(path, states)
    })
  })
}

const isWhole = (travel: Travel | undefined): boolean =>
  travel === 'whole' ||
  travel === 'furthest' ||
  (typeof travel === 'object' && ('merge' in travel || 'wholeWith' in travel))

/** None where the record around it is made or deleted too: that brings it along. */
function findCompanion(
  travel: Travel | undefined,
  valuePath: string,
  { lastState, nextState }: States,
): string[] {
  if (typeof travel !== 'object' || !('wholeWith' in travel)) {
    return []
  }
  // For '/documents/doc/ttsPosition' the split gives 'doc' at index 2, which takes the place of
  // the '*'.
  const path = travel.wholeWith.replace('*', valuePath.split('/')[2]!)
  const recordPath = path.slice(0, path.lastIndexOf('/'))
  return [lastState, nextState].every(({ persistent }) => getValueAt(persistent, recordPath))
    ? [path]
    : []
}

function writeValue(path: string, { lastState, nextState }: States): JsonPatchOperation[] {
  const wasThere = getValueAt(lastState.persistent, path) !== undefined
  const value = getValueAt(nextState.persistent, path)
  if (value === undefined) {
    return wasThere ? [{ op: 'remove', path }] : []
  }
  // The copy keeps the operation from sharing objects with the state.
  return [{ op: wasThere ? 'replace' : 'add', path, value: deepClone(value) }]
}
