import { compare, unescapePathComponent } from 'fast-json-patch'
import type { Document } from '#/foundations/documents/documentTypes'
import { removeNonSyncingProperties } from '#/foundations/documents/nonSyncingProperties'
import type { JsonPatchOperation, PersistentState } from '#/foundations/stateTypes'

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

/** Nothing where the way to it ends early. A tag may be called "constructor". */
export function getValueAt(tree: object, pointer: string): unknown {
  return pointer
    .split('/')
    .slice(1)
    .map(unescapePathComponent)
    .reduce<unknown>(
      (value, key) =>
        typeof value === 'object' && value !== null && Object.hasOwn(value, key)
          ? (value as Record<string, unknown>)[key]
          : undefined,
      tree,
    )
}
