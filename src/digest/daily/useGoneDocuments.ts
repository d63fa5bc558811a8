import { difference } from 'lodash-es'
import { useFindByIds } from '#/database/live/hooks'
import { useDeepEqualMemo } from '#/foundations/hooks'
import type { FilteredView } from '#/foundations/stateTypes'

const NO_IDS: string[] = []

/**
 * The ids of a digest's documents that aren't in the library; nothing until that is known. None of them is still to
 * come: a digest from the server is stored after its documents.
 */
export function useGoneDocuments(view: FilteredView | undefined): string[] | undefined {
  const ids = view?.sortRules?.[0]?.manualOverride ?? NO_IDS
  const [present, { isFetching, isFetchingInitialInput }] = useFindByIds('documents', ids)
  const presentIds = present.map(({ id }) => id)
  const goneIds = useDeepEqualMemo(isFetching ? NO_IDS : difference(ids, presentIds))
  return isFetchingInitialInput ? undefined : goneIds
}
