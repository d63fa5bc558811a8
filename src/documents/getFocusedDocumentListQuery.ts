import type { ListPart } from '#/documents/bulk/takeList'
import { getDocument } from '#/documents/stateGetters'
import { sliceDocListQuery } from '#/filters-compiler/sliceDocListQuery'
import type { MangoQuery } from '#/foundations/stateTypes'
import { captureException } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'

/**
 * The list that is being read through, whole or only what stands above or below one of its documents.
 * Nothing that changes documents may go by it.
 */
export async function getFocusedDocumentListQuery(
  part?: ListPart,
): Promise<MangoQuery | undefined> {
  const query = globalState.getState().focusedDocumentListQuery ?? undefined
  if (!query || !part) {
    return query
  }
  const cutoffDoc = await getDocument(part.cutoffDocId)
  if (!cutoffDoc) {
    captureException(new Error("getFocusedDocumentListQuery: couldn't find cutoffDoc"), {
      cutoffDocId: part.cutoffDocId,
    })
    return undefined
  }
  return sliceDocListQuery(query, part.direction, cutoffDoc)
}
