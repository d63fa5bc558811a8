import { isEqual } from 'lodash-es'
import { findRenaming } from '#/filters-compiler/tagNames'
import { joinTexts } from '#/foundations/documents/noteTexts'
import { mergeLists } from '#/syncing/lists/mergeLists'

interface Versions {
  before?: unknown
  after?: unknown
  /** What others have made of `before` meanwhile; absent where there is nothing. */
  current?: unknown
  /** Others may have changed what was done here since it was sent. */
  isRepeated?: boolean
  /** It was done by renaming a tag. */
  isRenaming?: boolean
  /** What this device has made of `after` since. */
  later?: unknown[]
}

export interface Merge {
  /** Does to `current` what was done between the other two. */
  join(versions: Versions): unknown
  /** What an entry of a list is known by. */
  key?: string
}

const toText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** Both texts stay, unless one has grown out of the other. */
export const texts: Merge = {
  join: ({ before, after, current, later }) =>
    joinTexts({
      before: toText(before),
      after: toText(after),
      current: toText(current),
      later: later?.map(toText),
    }),
}

/** The later query stays, with the names that others have given its tags. Who only renames a tag changes no more. */
export const queries: Merge = {
  join({ before, after, current, isRepeated, isRenaming }) {
    if (before === undefined || current === before || current === after) {
      return toText(after)
    }
    if (current === undefined) {
      // The view is gone.
      return ''
    }
    const [known, own, present] = [toText(before), toText(after), toText(current)]
    if (isRenaming) {
      return findRenaming(known, own)?.(present) ?? present
    }
    const rename = findRenaming(known, present)
    // What others have done is told by its result alone: a renaming puts names in quotes, and changes nothing when
    // it is done again.
    return rename && [known, present].every((query) => rename(query) === present)
      ? rename(own)
      : isRepeated
        ? present
        : own
  },
}

const toList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** For lists whose entries others may have added, removed or moved. Without a key, an entry never changes. */
export const entries = (key?: string): Merge => ({
  ...(key && { key }),
  join: ({ before, after, current, isRepeated }) =>
    mergeLists(
      { before: toList(before), after: toList(after), current: toList(current) },
      (entry) => JSON.stringify(key ? (entry as Record<string, unknown>)[key] : entry),
      (entry) => {
        const isChangedElsewhere = isRepeated && !isEqual(entry.current, entry.before)
        return isEqual(entry.before, entry.after) || isChangedElsewhere
          ? entry.current
          : entry.after
      },
    ),
})
