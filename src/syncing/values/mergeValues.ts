import { groupBy, isEqual, map } from 'lodash-es'
import type { Document } from '#/foundations/documents/documentTypes'
import type { DataUpdates, JsonPatchOperation, UserEvent } from '#/foundations/stateTypes'
import { getValueAt } from '#/store/state/persistentDiff'
import { TAG_RENAMED_IN_VIEWS_EVENT_NAME } from '#/syncing/steeringEvents'
import { findTravel } from '#/syncing/values/findTravel'
import type { Merge } from '#/syncing/values/merges'

/** What an event has done, or takes back. */
export type Change = Pick<UserEvent, 'name'> & {
  dataUpdates?: Pick<DataUpdates, 'forwardPatch' | 'reversePatch'>
}

export function findMerge(path: string): Merge | undefined {
  const { travel, valuePath } = findTravel(path)
  return typeof travel === 'object' && 'merge' in travel && valuePath === path
    ? travel.merge
    : undefined
}

export const isMerged = ({ path }: JsonPatchOperation): boolean => findMerge(path) !== undefined

export const leaveOutTests = (patch: JsonPatchOperation[]): JsonPatchOperation[] =>
  patch.filter(({ op }) => op !== 'test')

/** What a repeated change goes by. */
interface Repetition {
  /** As the device has them. */
  documents: Record<string, Document>
}

/** Of documents, the server's state has only those that have changed. */
export const isHeld = (state: object, path: string): boolean =>
  !path.startsWith('/documents/') ||
  getValueAt(state, path.split('/').slice(0, 3).join('/')) !== undefined

/**
 * Makes the changes of merged values for the state that they meet: the server's when they are sent, the
 * device's when they are undone. Each comes behind a test that nobody was faster; a document that `state`
 * lacks is still as this device knew it. A repetition makes only what is missing there, after they were sent.
 * `later`: what waits behind them, and may have been sent with them before.
 */
export function mergeValues(
  changes: Change[],
  state: object,
  repetition?: Repetition,
  later: Change[] = [],
): JsonPatchOperation[] {
  const patches = changes.flatMap(({ name, dataUpdates }) =>
    (dataUpdates?.forwardPatch ?? []).filter(isMerged).map(({ path, value }) => ({
      path,
      before: dataUpdates?.reversePatch.find((it) => it.path === path)?.value,
      after: value,
      isRenaming: name === TAG_RENAMED_IN_VIEWS_EVENT_NAME,
    })),
  )
  const laterOperations = later.flatMap(({ dataUpdates }) => dataUpdates?.forwardPatch ?? [])
  return Object.entries(groupBy(patches, 'path')).flatMap(([path, ofValue]) => {
    const merge = findMerge(path)!
    // Several changes of one value follow each other.
    const [before, after] = [ofValue[0]!.before, ofValue.at(-1)!.after]
    if (repetition && !isHeld(state, path)) {
      // Written to and still not changed: the change is older than the library on this device, which was
      // downloaded anew, with what others had written until then.
      const current = isHeld(repetition, path) ? getValueAt(repetition, path) : before
      const value = merge.join({ before, after, current })
      return isEqual(value, before) ? [] : [{ op: 'add', path, value }]
    }
    const current = isHeld(state, path) ? getValueAt(state, path) : before
    const value = merge.join({
      before,
      after,
      current,
      isRepeated: repetition !== undefined,
      isRenaming: ofValue.every((it) => it.isRenaming),
      later: laterOperations.filter((it) => it.path === path).map((it) => it.value),
    })
    return writeValue(path, current ?? merge.join({}), value, merge.key)
  })
}

/** Where only entries of a list have changed, later changes of the same ones are to win as anywhere else. */
function writeValue(
  path: string,
  present: unknown,
  value: unknown,
  key: string | undefined,
): JsonPatchOperation[] {
  if (isEqual(value, present)) {
    return []
  }
  const [presentEntries, entries] = [present, value] as Record<string, unknown>[][]
  if (!key || !isEqual(map(presentEntries, key), map(entries, key))) {
    return [
      { op: 'test', path, value: present },
      { op: 'add', path, value },
    ]
  }
  return entries!.flatMap((entry, index) =>
    isEqual(entry, presentEntries![index])
      ? []
      : [
          { op: 'test', path: `${path}/${index}/${key}`, value: entry[key] },
          { op: 'replace', path: `${path}/${index}`, value: entry },
        ],
  )
}
