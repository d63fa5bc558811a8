import { isEmpty } from 'lodash-es'
import { getMemberPath } from '#/foundations/recordPaths'
import type { JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { findTravel } from '#/syncing/values/findTravel'

/**
 * Records that appear with their first member, such as the tags of a document or the feeds of an
 * account. Two devices can make the same one without knowing of each other.
 */
export const isMemberRecord = (path: string, value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  findTravel(path).travel === 'members'

export const makesRecord = ({ op, path, value }: JsonPatchOperation): boolean =>
  op === 'add' && isMemberRecord(path, value)

/** An empty one stands for itself: its readers may count on it. */
const listMembers = (
  path: string,
  value: unknown,
): Required<Pick<JsonPatchOperation, 'path' | 'value'>>[] =>
  isMemberRecord(path, value) && !isEmpty(value)
    ? Object.entries(value).flatMap(([key, member]) =>
        listMembers(getMemberPath(path, key), member),
      )
    : [{ path, value }]

/** Sent as one, a new record would take the place of what another device has made of it in the same moment. */
export const sendMembers = (event: UserEvent): UserEvent =>
  event.dataUpdates
    ? {
        ...event,
        dataUpdates: {
          ...event.dataUpdates,
          forwardPatch: event.dataUpdates.forwardPatch.flatMap((operation) =>
            makesRecord(operation)
              ? listMembers(operation.path, operation.value).map((it) => ({ ...operation, ...it }))
              : [operation],
          ),
        },
      }
    : event

/**
 * What takes the making of a record back removes only the members that it was made with: others may
 * have joined them.
 */
export function leaveRecordsStanding(
  reverse: JsonPatchOperation[],
  forward: JsonPatchOperation[],
): JsonPatchOperation[] {
  const madeRecords = new Map(forward.filter(makesRecord).map(({ path, value }) => [path, value]))
  return reverse.flatMap((operation) =>
    operation.op === 'remove' && madeRecords.has(operation.path)
      ? listMembers(operation.path, madeRecords.get(operation.path)).flatMap(({ path, value }) =>
          isMemberRecord(path, value) ? [] : [{ op: 'remove' as const, path }],
        )
      : [operation],
  )
}
