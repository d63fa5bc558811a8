import { database } from '#/database/database'
import { getFocusedDocumentListQuery } from '#/documents/getFocusedDocumentListQuery'

/** The document after this one in the list that it was opened from. */
export async function getNextDocIdInFocusedDocList(
  cutoffDocId: string,
): Promise<string | undefined> {
  const query = await getFocusedDocumentListQuery({ direction: 'below', cutoffDocId })
  const next = query && (await database.collections.documents.findOne(query))
  return next?.id
}
