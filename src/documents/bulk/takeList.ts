import { sortBy } from 'lodash-es'
import { database } from '#/database/database'
import { getTokens } from '#/filters-compiler/parser'
import { isSplitBySeen, mangoSelectorCombinators } from '#/filters-compiler/selectors'
import { getManualOrder, type SliceDirection } from '#/filters-compiler/sliceDocListQuery'
import { isFilteringBySingleFeed } from '#/filters-compiler/viewConstants'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { MangoQuery } from '#/foundations/stateTypes'
import { getFilterQueryOnScreen } from '#/store/lists/focusedList'
import { globalState } from '#/store/state/globalState'

/** All documents of a list at one moment, in its order: what an action that is offered then may change. */
export interface TakenList {
  query: MangoQuery
  ids: string[]
}

export interface ListPart {
  direction: SliceDirection
  cutoffDocId: string
}

/** The seen and unseen posts of one feed are listed with those that somebody has saved, which are the library's now. */
function leaveSavedPosts(query: MangoQuery): MangoQuery {
  const filterTokens = getTokens(getFilterQueryOnScreen(globalState.getState()) ?? '')
  const selector = { triage_status: DocumentLocation.Feed }
  return isSplitBySeen(query) && isFilteringBySingleFeed({ filterTokens })
    ? { ...query, selector: mangoSelectorCombinators.$and([selector, query.selector]) }
    : query
}

/** Of the list on screen. What an action leaves alone keeps its place: it can be asked for what stands above. */
export async function takeList(query: MangoQuery): Promise<TakenList> {
  const ids = await database.collections.documents.findIds(query)
  const manualOrder = getManualOrder(query)
  return {
    query: leaveSavedPosts(query),
    ids: manualOrder ? sortBy(ids, (id) => manualOrder.indexOf(id)) : ids,
  }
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
