import { difference, map } from 'lodash-es'
import { useMemo, useState } from 'react'
import { useFind } from '#/database/live/hooks'
import { mangoSelectorCombinators } from '#/filters-compiler/selectors'
import { SortKey } from '#/foundations/documents/documentEnums'
import type { MangoQuery } from '#/foundations/stateTypes'
import { convertListedDocument, type ListedDocument } from '#/lists/listedDocument'

/** Every change of a document draws its random numbers anew. */
const KEYS_CHANGED_BY_READING: string[] = [
  SortKey.LastOpenedAt,
  SortKey.Random,
  SortKey.ReadingProgress,
]

export const isChangedByReading = ({ key }: { key: string }): boolean =>
  KEYS_CHANGED_BY_READING.includes(key)

/** Who pages through a list comes to each document once: it keeps its place, and later ones come in above. */
export function useSteadyOrder(
  query: MangoQuery | undefined,
  isHeld: boolean,
): MangoQuery | undefined {
  const [documents] = useFind<ListedDocument>('documents', isHeld ? query : undefined, {
    convertStoredDocument: convertListedDocument,
  })
  const [order, setOrder] = useState<string[]>([])
  const news = difference(map(documents, 'id'), order)
  if (news.length > 0) {
    setOrder([...news, ...order])
  }
  return useMemo(() => {
    if (!query || !isHeld || order.length === 0) {
      return query
    }
    const selector = mangoSelectorCombinators.$and([{ id: { $in: order } }, query.selector])
    return { ...query, selector, sort: [] }
  }, [query, isHeld, order])
}
