import { isEqual, omit, union } from 'lodash-es'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { Comparison } from '#/syncing/background/twoDevices/findCorrection'

/**
 * What the server has deleted, as the device is to keep it: a restore then brings back the last form
 * of a document and of all that hung on it, also where this device never saw that alive.
 */
export function listDeletedRecords({ server, local, deletedCopies }: Comparison): Document[] {
  return Object.values(server).flatMap((record) => {
    const deletedCopy = deletedCopies[record.id]
    // A document of which nothing is here may have been emptied out of the Trash just now.
    if (!record.deleted_at || !(local[record.id] || deletedCopy || record.parent)) {
      return []
    }
    const kept = omit(record, 'deleted_at') as Document
    if (deletedCopy?.children && record.category !== Category.Highlight) {
      // Nobody mends the list of a deleted document, and the server's may have lost a child. That of a
      // highlight tells which note is the last.
      kept.children = union(kept.children, deletedCopy.children)
    }
    return isEqual(kept, deletedCopy) ? [] : [kept]
  })
}
