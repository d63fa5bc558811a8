import { isEqual } from 'lodash-es'
import { joinTexts } from '#/foundations/documents/noteTexts'
import { mergeLists } from '#/syncing/lists/mergeLists'

/** What `current` becomes when the change between the other two is done to it. Absent: there is none. */
export type Merge = (versions: {
  before?: unknown
  after?: unknown
  /** What others have made of `before` meanwhile. */
  current?: unknown
}) => unknown

const toText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** Both texts stay, unless one has grown out of the other. */
export const mergeTexts: Merge = ({ before, after, current }) =>
  joinTexts({ before: toText(before), after: toText(after), current: toText(current) })

/** For lists whose entries others may have added, removed or moved. Without a key, an entry is its own. */
export const mergeEntries =
  (key?: string): Merge =>
  ({ before, after, current }) =>
    mergeLists(
      { before: toList(before), after: toList(after), current: toList(current) },
      (entry) => JSON.stringify(key ? (entry as Record<string, unknown>)[key] : entry),
      (entry) => (isEqual(entry.before, entry.after) ? entry.current : entry.after),
    )

const toList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
