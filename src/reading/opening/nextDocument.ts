import { database } from '#/database/database'
import { getFocusedDocumentListQuery } from '#/documents/getFocusedDocumentListQuery'
import { getDocument } from '#/documents/stateGetters'
import { mangoSelectorCombinators } from '#/filters-compiler/selectors'
import { getManualOrder } from '#/filters-compiler/sliceDocListQuery'
import { makeLogger } from '#/foundations/logger'

const logger = makeLogger('nextDocument')

/** So many may leave the list while one document is read. */
const MOST_FOLLOWERS = 50

let followers: { docId: string; ids: Promise<string[]> } | undefined

/** As the document opens: reading it may move it to another place of its list. */
export function noteFollowers(docId: string): Promise<string[]> {
  const ids = findFollowers(docId).catch((error) => {
    logger.warn('The list could not be read', { error })
    return []
  })
  followers = { docId, ids }
  return ids
}

/** The document after the open one in the list that it was opened from, without those that have left it since. */
export async function findNextDocId(docId: string): Promise<string | undefined> {
  const ids = await (followers?.docId === docId ? followers.ids : noteFollowers(docId))
  const query = await getFocusedDocumentListQuery()
  if (!query || ids.length === 0) {
    return undefined
  }
  const selector = mangoSelectorCombinators.$and([query.selector, { id: { $in: ids } }])
  try {
    const remainingIds = new Set(await database.collections.documents.findIds({ selector }))
    return ids.find((id) => remainingIds.has(id))
  } catch (error) {
    logger.warn('No next document', { error })
    return undefined
  }
}

async function findFollowers(docId: string): Promise<string[]> {
  // One that was saved a moment ago may still be on its way.
  const query =
    (await getDocument(docId)) &&
    (await getFocusedDocumentListQuery({ direction: 'below', cutoffDocId: docId }))
  if (!query) {
    return []
  }
  const { documents } = database.collections
  const manualOrder = getManualOrder(query)
  if (manualOrder) {
    const listedIds = new Set(await documents.findIds(query))
    return manualOrder.filter((id) => listedIds.has(id)).slice(0, MOST_FOLLOWERS)
  }
  return documents.findIds({ ...query, limit: MOST_FOLLOWERS })
}
