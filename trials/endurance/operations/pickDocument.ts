import { database } from '#/database/database'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { Random } from '../random'

const NEWEST_POSTS = 8

/** Few documents, so that the clients get in each other's way; also posts, from whose feeds others unsubscribe. */
export async function pickDocument(random: Random, limit = 40): Promise<Document | undefined> {
  if (random.isTrue(0.2)) {
    const posts = await database.collections.documents.find({
      selector: { category: Category.RSS, id: { $gt: 'o' } },
      sort: [{ id: 'desc' }],
      limit: NEWEST_POSTS,
    })
    if (posts.length > 0) {
      return random.pick(posts)
    }
  }
  const documents = await database.collections.documents.find({
    selector: { parent: { $exists: false } },
    sort: [{ id: 'asc' }],
    limit,
  })
  return random.pick(documents)
}
