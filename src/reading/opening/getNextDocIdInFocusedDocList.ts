/*
 * Finds the id that follows a given document in the focused list, or undefined when there is no
 * query or nothing follows.
 */
import { database } from '#/database/database'
import { getFocusedDocumentListQuery } from '#/documents/getFocusedDocumentListQuery'
import { getManualOrder } from '#/filters-compiler/sliceDocListQuery'

/** The document after this one in the list that it was opened from. */
export async function getNextDocIdInFocusedDocList(
  cutoffDocId: string,
): Promise<string | undefined> {
  const query = await getFocusedDocumentListQuery({ direction: 'below', cutoffDocId })
  if (!query) {
    return undefined
  }
  const { documents } = database.collections
  const manualOrder = getManualOrder(query)
  if (manualOrder) {
    // The manual order decides: with c, b, d in it and only b and d found, the result is b.
    const remainingIds = new Set(await documents.findIds(query))
    return manualOrder.find((id) => remainingIds.has(id))
  }
  return (await documents.findOne(query))?.id
}
