import { escapePathComponent } from 'fast-json-patch'
import { isPlainObject } from 'lodash-es'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/persistentDiff'

/** Records whose members are made and changed one by one. */
const RECORD_PATH = /^\/([^/]+|documents\/[^/]+\/(tags|overrides))$/

/** The first feed of an account, the first tag of a document ... */
export const makesRecord = ({ op, path, value }: JsonPatchOperation): boolean =>
  op === 'add' && isPlainObject(value) && RECORD_PATH.test(path)

/**
 * A record that this device makes may have been made by another one meanwhile. Sent as it is, it
 * would take the place of the other's; so what it holds is added to what is there.
 */
export function joinRecords(
  patch: JsonPatchOperation[],
  serverState: object,
): JsonPatchOperation[] {
  return patch.flatMap((operation) =>
    makesRecord(operation)
      ? addTo(getValueAt(serverState, operation.path), operation)
      : [operation],
  )
}

function addTo(present: unknown, operation: JsonPatchOperation): JsonPatchOperation[] {
  const { path, value } = operation
  if (Array.isArray(present) && Array.isArray(value)) {
    return value.map((item) => ({ op: 'add', path: `${path}/-`, value: item }))
  }
  if (isPlainObject(present) && isPlainObject(value)) {
    return Object.entries(value as object).flatMap(([key, member]) =>
      addTo((present as Record<string, unknown>)[key], {
        op: 'add',
        path: `${path}/${escapePathComponent(key)}`,
        value: member,
      }),
    )
  }
  return [operation]
}
