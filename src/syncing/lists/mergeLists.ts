import { isEqual, keyBy, pickBy, uniqBy } from 'lodash-es'
import { isRssFolder } from '#/filters-compiler/viewConstants'
import type { RssFolderOrItem } from '#/foundations/stateTypes'

interface Versions<T> {
  before: T
  after: T
  /** What others have made of `before` meanwhile. */
  current: T
}

/** Does to the current list what was done between the other two. Doing it again changes nothing. */
export function mergeLists<Entry>(
  { before, after, current }: Versions<Entry[]>,
  getKey: (entry: Entry) => string,
  mergeEntry: (versions: Versions<Entry>) => Entry = (versions) => versions.current,
): Entry[] {
  const [oldEntries, newEntries] = [keyBy(before, getKey), keyBy(after, getKey)]
  const merged = uniqBy(current, getKey).flatMap((entry) => {
    const [old, changed] = [oldEntries[getKey(entry)], newEntries[getKey(entry)]]
    if (old === undefined) {
      return [entry]
    }
    return changed === undefined
      ? []
      : [mergeEntry({ before: old, after: changed, current: entry })]
  })
  const findPlace = (key: string) => merged.findIndex((entry) => getKey(entry) === key)
  const [oldKeys, newKeys] = [before, after].map((list) => [...new Set(list.map(getKey))]) as [
    string[],
    string[],
  ]

  const keptKeys = newKeys.filter((key) => oldKeys.includes(key))
  const wasReordered = !isEqual(
    keptKeys,
    oldKeys.filter((key) => newKeys.includes(key)),
  )
  if (wasReordered) {
    // They change places among themselves; what others have added stays where it is.
    const places = keptKeys.map(findPlace).filter((place) => place >= 0)
    const entries = places.map((place) => merged[place]!)
    for (const place of places.sort((a, b) => a - b)) {
      merged[place] = entries.shift()!
    }
  }

  for (const [index, key] of newKeys.entries()) {
    if (!oldKeys.includes(key) && findPlace(key) < 0) {
      const placeOfNext = newKeys
        .slice(index + 1)
        .map(findPlace)
        .find((place) => place >= 0)
      merged.splice(placeOfNext ?? merged.length, 0, newEntries[key]!)
    }
  }
  return merged
}

/** A feed that two devices put into the same place is there once, though each gave it an id. */
const getSidebarKey = (entry: RssFolderOrItem): string =>
  isRssFolder(entry) ? `folder ${entry.id}` : `feed ${entry.rssSourceId}`

export const mergeSidebars = <Entry extends RssFolderOrItem>(
  versions: Versions<Entry[]>,
): Entry[] =>
  mergeLists(versions, getSidebarKey, ({ before, after, current }) => ({
    ...current,
    ...pickBy(after, (value, field) => !isEqual(value, before[field as keyof Entry])),
    ...(isRssFolder(before) &&
      isRssFolder(after) &&
      isRssFolder(current) && {
        childrenRssItems: mergeSidebars({
          before: before.childrenRssItems,
          after: after.childrenRssItems,
          current: current.childrenRssItems,
        }),
      }),
  }))
