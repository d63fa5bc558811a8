import { groupBy, map, union } from 'lodash-es'
import type { DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import { leaveMissingLocations } from '#/documents/locations'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { createToast } from '#/store/toasts'
import { recoverDocumentEventName } from '#/syncing/steeringEvents'

const logger = makeLogger('recoverDocument')

export class DocumentDoesNotExistError extends Error {
  override name = 'DocumentDoesNotExistError'

  constructor() {
    super("Document doesn't exist in database")
  }
}

const isDeletedAndOneOf = (ids: string[]) => ({
  selector: { id: { $in: ids }, _deleted: true },
})

/** A deleted document stays in storage for a while; this brings it back with all that hung on it. */
export async function recoverDocument(
  docId: string,
  openDocument: (doc: Document) => void,
  options: StateUpdateOptionsWithoutEventName = { userInteraction: 'click' },
): Promise<DatabaseUpdateResult<Document[]> | undefined> {
  const writeOptions = { ...options, eventName: recoverDocumentEventName }
  const { documents } = database.collections
  const deletedDocument = await documents.findOne({ selector: { id: docId, _deleted: true } })
  if (!deletedDocument) {
    throw new DocumentDoesNotExistError()
  }

  try {
    const childIds = deletedDocument.children ?? []
    const children = await documents.find(isDeletedAndOneOf(childIds))
    // An undo may have brought these back meanwhile, without a place in a list that is in the Trash.
    const living = await documents.find({ selector: { parent: { $in: [docId, ...childIds] } } })
    const listedIds = [deletedDocument, ...children, ...living].flatMap((it) => it.children ?? [])
    const unlisted = groupBy(
      living.filter(({ id }) => !listedIds.includes(id)),
      'parent',
    )
    // One write: once the document has left the Trash, nothing could bring back the rest.
    const result = await documents.findAndIncrementalModify(
      isDeletedAndOneOf([docId, ...listedIds]),
      (doc: Document) => ({
        ...doc,
        _deleted: false,
        ...(unlisted[doc.id] && { children: union(doc.children, map(unlisted[doc.id], 'id')) }),
      }),
      writeOptions,
    )
    // An event of its own: the server brings a document back as it has it.
    await leaveMissingLocations()

    if (isFirstClassDocument(deletedDocument)) {
      createToast({
        content: 'Document restored',
        category: 'success',
        buttonText: 'Open',
        onButtonClick: () => openDocument(deletedDocument),
      })
    }
    return result
  } catch (error) {
    logger.error('Failed to restore document', { docId, error: String(error) })
    createToast({ content: 'Failed to restore document', category: 'error' })
    return undefined
  }
}
