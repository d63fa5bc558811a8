import { database } from '#/database/database'
import { deleteOmbrelFile } from '#/documents/highlights/highlightImages'
import { getDocument } from '#/documents/stateGetters'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { background } from '#/syncing/gates/background'

/**
 * The uploaded pictures of deleted highlights. A highlight can come back: by an undo, or because another
 * device, which had not heard of the deletion, has noted it meanwhile. So its picture goes only when the
 * database has forgotten the deleted highlight, after a month.
 */

const logger = makeLogger('deletedPictures')

const KEY_PREFIX = 'deletedPicture:'

export function cleanupOmbrelFileForHighlight({ id, source_specific_data }: Highlight): void {
  const fileId = source_specific_data?.pdf_highlight?.ombrel_file_id
  if (!fileId) {
    return
  }
  background.setCacheItem(KEY_PREFIX + fileId, id).catch((error) => {
    logger.warn('A picture stays on the server', { error: String(error) })
  })
}

/** What the server doesn't answer is asked again at the next start. */
export async function removeDeletedPictures(): Promise<void> {
  const keys = (await background.getCacheKeys()).filter((key) => key.startsWith(KEY_PREFIX))
  for (const key of keys) {
    const id = (await background.getCacheItem(key)) as string
    const selector = { id, _deleted: true }
    if (await database.collections.documents.findOne({ selector })) {
      continue
    }
    const isDone =
      (await getDocument(id)) ||
      (await deleteOmbrelFile({ ombrelFileId: key.slice(KEY_PREFIX.length) }))
    if (isDone) {
      await background.removeCacheItems([key])
    }
  }
}
