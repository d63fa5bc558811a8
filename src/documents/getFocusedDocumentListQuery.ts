import { getDocument } from '#/documents/stateGetters'
import { type SliceDirection, sliceDocListQuery } from '#/filters-compiler/sliceDocListQuery'
import type { MangoQuery } from '#/foundations/stateTypes'
import { captureException } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'

/** The list on screen, whole or only what stands above or below one of its documents. */
export async function getFocusedDocumentListQuery(options?: {
  direction: SliceDirection
  cutoffDocId: string
}): Promise<MangoQuery | undefined> {
  const query = globalState.getState().focusedDocumentListQuery ?? undefined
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
