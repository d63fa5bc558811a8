import { useCount, useFind } from '#/database/live/hooks'
import type { FilteredView } from '#/foundations/stateTypes'

const NO_IDS: string[] = []
const toIds = (documents: { id: string }[]) => documents.map(({ id }) => id)

/** The ids of a digest's documents that have been deleted since it was made; nothing until that is known. */
export function useGoneDocuments(view: FilteredView | undefined): string[] | undefined {
  const ids = view?.sortRules?.[0]?.manualOverride ?? NO_IDS
  const [presentCount, count] = useCount('documents', { selector: { id: { $in: ids } } })
  const [goneIds, gone] = useFind<{ id: string }, string[]>(
    'documents',
    // Deleted records go without a change that a query listens to: another count asks for them again.
    count.isFetchingInitialInput
      ? null
      : { selector: { _deleted: true, id: { $in: ids, $ne: `${presentCount}` } } },
    { postProcessData: toIds },
  )
  return count.isFetchingInitialInput || gone.isFetchingInitialInput ? undefined : goneIds
}
