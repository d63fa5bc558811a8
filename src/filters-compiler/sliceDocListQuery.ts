/*
 * Turns the query of an ordered list into the query of what comes before or after one document. A
 * list ordered by hand is cut at the document's position among its ids, a sorted one by comparing
 * with the document's own sort values. The new condition is joined to the old selector, while sort
 * and limit pass through. Input that can't be cut is reported and gives undefined, which callers
 * must handle.
 */
import { get } from 'lodash-es'
import { mangoSelectorCombinators } from '#/filters-compiler/selectors'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoQuery, MangoSelector } from '#/foundations/stateTypes'
import { captureMessage } from '#/platform/crashReporter'

const { $and, $or } = mangoSelectorCombinators

export type SliceDirection = 'above' | 'below'

/** The documents of a list that was ordered by hand, as today's digest is; it has no sort. */
export const getManualOrder = ({ selector, sort = [] }: MangoQuery): string[] | undefined =>
  sort.length > 0
    ? undefined
    : [selector, ...(selector.$and ?? [])].find((part: MangoSelector) => part.id?.$in)?.id.$in

/** The part of a sorted list above or below one of its documents, that document left out. */
export function sliceDocListQuery(
  orderedDocListQuery: MangoQuery | null | undefined,
  direction: SliceDirection,
  cutoffDoc: Document,
): MangoQuery | undefined {
  if (!orderedDocListQuery) {
    captureMessage('sliceDocListQuery: there is no ordered list query')
    return undefined
  }
  const { selector, sort = [] } = orderedDocListQuery
  const manualOrder = getManualOrder(orderedDocListQuery)
  // An empty id list is truthy too, so it ends in the report below, not in the sorted branch.
  if (manualOrder) {
    const place = manualOrder.indexOf(cutoffDoc.id)
    if (place === -1) {
      captureMessage('sliceDocListQuery: the cut-off document is not in the list', {
        documentId: cutoffDoc.id,
      })
      return undefined
    }
    const ids = direction === 'above' ? manualOrder.slice(0, place) : manualOrder.slice(place + 1)
    return { ...orderedDocListQuery, selector: $and([selector, { id: { $in: ids } }]) }
  }
  // The id settles the order of documents that are equal otherwise.
  const fullSort = sort.some((entry) => 'id' in entry) ? sort : [...sort, { id: 'asc' as const }]
  // Above an ascending key lie smaller values, above a descending one larger: 'desc' with 'above'
  // compares false with true and gives `$gt`.
  const keys = fullSort.map((entry) =>
    Object.entries(entry).map(([path, order]) => ({
      path,
      operator: (order === 'asc') === (direction === 'above') ? '$lt' : '$gt',
      value: get(cutoffDoc, path) as unknown,
    })),
  )

  // Compared with undefined and null only, since 0, false and an empty string are usable sort
  // values.
  const missing = keys.flat().find(({ value }) => value === undefined || value === null)
  if (missing) {
    captureMessage('sliceDocListQuery: the cut-off document lacks a sort value', {
      documentId: cutoffDoc.id,
      path: missing.path,
    })
    return undefined
  }

  // One alternative per key: equal on the keys before it and beyond on this one. Below a document
  // with saved_at 5 and id x, ascending, that is saved_at > 5, or saved_at = 5 and id > x.
  const beyondAtEachKey = keys.map((entry, index) =>
    $and([
      ...keys
        .slice(0, index)
        .flat()
        .map(({ path, value }) => ({ [path]: { $eq: value } })),
      ...entry.map(({ path, operator, value }) => ({ [path]: { [operator]: value } })),
    ]),
  )
  return { ...orderedDocListQuery, selector: $and([selector, $or(beyondAtEachKey)]) }
}
