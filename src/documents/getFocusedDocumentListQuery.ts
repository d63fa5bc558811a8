import { database } from '#/database/database'
import { getDocument } from '#/documents/stateGetters'
import { mangoSelectorCombinators } from '#/filters-compiler/selectors'
import { type SliceDirection, sliceDocListQuery } from '#/filters-compiler/sliceDocListQuery'
import type { MangoQuery } from '#/foundations/stateTypes'
import { captureException } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'

export interface ListPart {
  direction: SliceDirection
  cutoffDocId: string
}

/** The list that is being read through. Nothing that changes documents may go by it. */
export const getFocusedDocumentListQuery = (options?: ListPart) =>
  getPartOfList(globalState.getState().focusedDocumentListQuery ?? undefined, options)

/** Finds the document as long as it stands in the list. */
export const makeDocumentInListQuery = ({ selector }: MangoQuery, id: string): MangoQuery => ({
  selector: mangoSelectorCombinators.$and([{ id }, selector]),
})

/**
 * What a bulk action takes. Nothing stands above or below a document that has left the list: a move
 * gives it a new date, by which the whole list would lie below it.
 */
export async function getPartToChange(
  query: MangoQuery | undefined,
  part?: ListPart,
): Promise<MangoQuery | undefined> {
  const partQuery = await getPartOfList(query, part)
  if (!query || !part) {
    return partQuery
  }
  const inList = makeDocumentInListQuery(query, part.cutoffDocId)
  return (await database.collections.documents.count(inList)) > 0 ? partQuery : undefined
}

/** A list, whole or only what stands above or below one of its documents. */
async function getPartOfList(
  query: MangoQuery | undefined,
  options?: ListPart,
): Promise<MangoQuery | undefined> {
  if (!query || !options) {
    return query
  }
  const cutoffDoc = await getDocument(options.cutoffDocId)
  if (!cutoffDoc) {
    captureException(new Error("getFocusedDocumentListQuery: couldn't find cutoffDoc"), {
      cutoffDocId: options.cutoffDocId,
    })
    return undefined
  }
  return sliceDocListQuery(query, options.direction, cutoffDoc)
}
