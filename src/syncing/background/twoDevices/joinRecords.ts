import { getMemberPath } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { LISTENING_DEFAULTS_EVENT_NAME } from '#/syncing/steeringEvents'
import { findMerge } from '#/syncing/values/mergeValues'
import { isMemberRecord, makesRecord } from '#/syncing/values/records'

/**
 * A record that this device makes may have been made by another one meanwhile. Sent as it is, it
 * would take the place of the other's; so what it holds is added to what is there.
 */
export function joinRecords(
  patch: JsonPatchOperation[],
  serverState: object,
  eventName: string,
): JsonPatchOperation[] {
  const isOfDefaults = eventName === LISTENING_DEFAULTS_EVENT_NAME
  const add = (path: string, value: unknown, present: unknown): JsonPatchOperation[] => {
    if (isMemberRecord(path, value) && isMemberRecord(path, present)) {
      return Object.entries(value).flatMap(([key, member]) =>
        add(getMemberPath(path, key), member, present[key]),
      )
    }
    const merge = findMerge(path)
    return isOfDefaults && present !== undefined
      ? []
      : [{ op: 'add', path, value: merge ? merge.join({ after: value, current: present }) : value }]
  }
  return patch.flatMap((operation) =>
    makesRecord(operation)
      ? add(operation.path, operation.value, getValueAt(serverState, operation.path))
      : [operation],
  )
}
