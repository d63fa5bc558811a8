import { database } from '#/database/database'
import type { Document } from '#/foundations/documents/documentTypes'
import type { Random } from '../random'

/** Few documents, so that the clients get in each other's way. */
export async function pickDocument(random: Random, limit = 40): Promise<Document | undefined> {
  const documents = await database.collections.documents.find({
    selector: { parent: { $exists: false } },
    sort: [{ id: 'asc' }],
    limit,
  })
  return random.pick(documents)
}
