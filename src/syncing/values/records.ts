import { getMemberPath } from '#/foundations/recordPaths'
import type { JsonPatchOperation } from '#/foundations/stateTypes'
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

const listMembers = (path: string, value: unknown): string[] =>
  isMemberRecord(path, value)
    ? Object.entries(value).flatMap(([key, member]) =>
        listMembers(getMemberPath(path, key), member),
      )
    : [path]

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
      ? listMembers(operation.path, madeRecords.get(operation.path)).map((path) => ({
          op: 'remove' as const,
          path,
        }))
      : [operation],
  )
}
