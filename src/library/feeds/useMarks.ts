import { difference, omit, union } from 'lodash-es'
import { useState } from 'react'

/** What is stored, with the person's own changes; another device may go on changing the rest. */
export function useMarks(storedIds: string[]) {
  const [changes, setChanges] = useState<Record<string, boolean>>({})
  const changedTo = (isMarked: boolean) =>
    Object.keys(changes).filter((id) => changes[id] === isMarked)
  const markedIds = difference(union(storedIds, changedTo(true)), changedTo(false))
  return {
    markedIds,
    toggle: (id: string) => setChanges({ ...omit(changes, id), [id]: !markedIds.includes(id) }),
    forget: (id: string) => setChanges((all) => omit(all, id)),
    forgetAll: () => setChanges({}),
  }
}
