import { compare, deepClone, unescapePathComponent } from 'fast-json-patch'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import type { JsonPatchOperation, PersistentState } from '#/foundations/stateTypes'
import type { GlobalState } from '#/store/state/stateTree'

/**
 * The operations that turn one tree into the other. Branches that both trees share are skipped, so
 * this costs as much as the change. Values are copies.
 */
export function diffPersistentState(
  from: Partial<PersistentState>,
  to: Partial<PersistentState>,
): JsonPatchOperation[] {
  const operations = (compare(from, to) as JsonPatchOperation[]).flatMap((operation) =>
    matchToWhatWasSent(operation, from),
  )
  for (const { op, path, value } of operations) {
    if (op === 'add' && /^\/documents\/[^/]+$/.test(path)) {
      removeNonSyncingProperties(value as Document)
    }
  }
  return operations
}

/** A member that holds undefined here is missing everywhere else: JSON does not carry it. */
function matchToWhatWasSent(operation: JsonPatchOperation, from: object): JsonPatchOperation[] {
  if (operation.op === 'add' || getValueAt(from, operation.path) !== undefined) {
    return [operation]
  }
  return operation.op === 'replace' ? [{ ...operation, op: 'add' }] : []
}

/** Nothing where the way to it ends early. */
export function getValueAt(tree: object, pointer: string): unknown {
  return pointer
    .split('/')
    .slice(1)
    .reduce<unknown>(
      (value, key) => (value as Record<string, unknown> | undefined)?.[unescapePathComponent(key)],
      tree,
    )
}

/** Lists that make no sense in parts, by the start of their elements' paths. */
const PATHS_SENT_WHOLE = ['/settings/documentLocations/']

export function handleStatePathsThatNeedToBeUpdatedAsAWhole({
  lastState,
  nextState,
  operations,
}: {
  lastState: Pick<GlobalState, 'persistent'>
  nextState: Pick<GlobalState, 'persistent'>
  operations: JsonPatchOperation[]
}): JsonPatchOperation[] {
  let result = operations
  for (const prefix of PATHS_SENT_WHOLE) {
    const index = result.findIndex(({ path }) => path.startsWith(prefix))
    if (index === -1) {
      continue
    }
    const path = prefix.slice(0, -1)
    const value: unknown = getValueAt(nextState.persistent, path)
    const wasThere = getValueAt(lastState.persistent, path) !== undefined
    const whole: JsonPatchOperation =
      value === undefined
        ? { op: 'remove', path }
        : { op: wasThere ? 'replace' : 'add', path, value: deepClone(value) }
    result = result.filter((operation) => !operation.path.startsWith(prefix))
    // No operation before the first match was removed, so its place is still the right one.
    result.splice(index, 0, whole)
  }
  return result
}
