import { getDocument } from '#/documents/stateGetters'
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

/** A list, whole or only what stands above or below one of its documents. */
export async function getPartOfList(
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
