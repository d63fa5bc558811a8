import { getMemberPath, makesRecord } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'

/**
 * A record that this device makes may have been made by another one meanwhile. Sent as it is, it
 * would take the place of the other's; so what it holds is added to what is there.
 */
export const joinRecords = (
  patch: JsonPatchOperation[],
  serverState: object,
): JsonPatchOperation[] =>
  patch.flatMap((operation) => {
    const present = makesRecord(operation) && getValueAt(serverState, operation.path)
    return present ? addMembers(operation, present as Record<string, unknown>) : [operation]
  })

const addMembers = (
  { path, value }: JsonPatchOperation,
  present: Record<string, unknown>,
): JsonPatchOperation[] =>
  Object.entries(value as Record<string, unknown>).flatMap(([key, member]) => {
    const memberPath = getMemberPath(path, key)
    return Array.isArray(member) && Array.isArray(present[key])
      ? member.map((item) => ({ op: 'add' as const, path: `${memberPath}/-`, value: item }))
      : [{ op: 'add' as const, path: memberPath, value: member }]
  })
