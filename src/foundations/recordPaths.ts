import { escapePathComponent } from 'fast-json-patch'
import type { JsonPatchOperation } from '#/foundations/stateTypes'

/**
 * Records of the synced state that appear with their first member, such as the tags of a document or
 * the feeds of an account. Two devices can make the same one without knowing of each other.
 */
const RECORD_PATH = /^\/([^/]+|documents\/[^/]+\/(tags|overrides))$/

/** The path of a whole document, and its id. */
export const DOCUMENT_PATH = /^\/documents\/([^/]+)$/

export const getRemovedId = ({ op, path }: JsonPatchOperation): string | undefined =>
  op === 'remove' ? DOCUMENT_PATH.exec(path)?.[1] : undefined

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const makesRecord = ({ op, path, value }: JsonPatchOperation): boolean =>
  op === 'add' && RECORD_PATH.test(path) && isRecord(value)

export const getMemberPath = (recordPath: string, key: string): string =>
  `${recordPath}/${escapePathComponent(key)}`

/**
 * What takes the making of a record back removes only the members that it was made with: others may
 * have joined them.
 */
export function leaveRecordsStanding(
  reverse: JsonPatchOperation[],
  forward: JsonPatchOperation[],
): JsonPatchOperation[] {
  const madeRecords = new Map(
    forward.filter(makesRecord).map(({ path, value }) => [path, Object.keys(value as object)]),
  )
  return reverse.flatMap((operation) => {
    const keys = operation.op === 'remove' ? madeRecords.get(operation.path) : undefined
    return keys
      ? keys.map((key) => ({ op: 'remove' as const, path: getMemberPath(operation.path, key) }))
      : [operation]
  })
}
