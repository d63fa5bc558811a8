import { sortBy } from 'lodash-es'
import { database } from '#/database/database'
import { mangoSelectorCombinators } from '#/filters-compiler/selectors'
import { getManualOrder, type SliceDirection } from '#/filters-compiler/sliceDocListQuery'
import type { MangoQuery } from '#/foundations/stateTypes'

/** All documents of a list at one moment, in its order: what an action that is offered then may change. */
export interface TakenList {
  query: MangoQuery
  ids: string[]
}

export interface ListPart {
  direction: SliceDirection
  cutoffDocId: string
}

export async function takeList(query: MangoQuery): Promise<TakenList> {
  const ids = await database.collections.documents.findIds(query)
  const manualOrder = getManualOrder(query)
  return { query, ids: manualOrder ? sortBy(ids, (id) => manualOrder.indexOf(id)) : ids }
}

/**
 * Finds what stood in the list, or above or below one of its documents. What has left the list
 * meanwhile, as by another device, is left alone.
 */
export function makeTakenQuery({ query, ids }: TakenList, part?: ListPart): MangoQuery | undefined {
  const place = part ? ids.indexOf(part.cutoffDocId) : 0
  if (place === -1) {
    return undefined
  }
  const taken = part
    ? part.direction === 'above'
      ? ids.slice(0, place)
      : ids.slice(place + 1)
    : ids
  return {
    ...query,
    selector: mangoSelectorCombinators.$and([{ id: { $in: taken } }, query.selector]),
  }
}

/** For what is offered, or asked about, right now. */
export const takeDocuments = async (query: MangoQuery, part?: ListPart) =>
  makeTakenQuery(await takeList(query), part)
