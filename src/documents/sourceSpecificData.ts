/*
 * Merges changes into the record that a document keeps under one kind, within a single document
 * update.
 */
import { type DocumentOperationOptions, updateDocument } from '#/documents/updateDocument'
import type { SourceSpecificData } from '#/foundations/documents/documentTypes'

type Kind = 'email' | 'epub' | 'pdf' | 'video'
type RecordOf<K extends Kind> = NonNullable<SourceSpecificData[K]>

/** Changes the record that a document keeps for its kind; missing ones are made. */
export async function updateSourceSpecificData<K extends Kind>(
  docId: string,
  kind: K,
  changes: Partial<RecordOf<K>> | ((record: RecordOf<K>) => Partial<RecordOf<K>>),
  options: DocumentOperationOptions,
  eventName: string,
): Promise<void> {
  await updateDocument(
    docId,
    (doc) => {
      // A function in `changes` gets the record as it stands inside this update. The merge is
      // shallow: fields that aren't named stay, while a nested object in the changes replaces the
      // old one whole.
      const record = (doc.source_specific_data?.[kind] ?? {}) as RecordOf<K>
      doc.source_specific_data = {
        ...doc.source_specific_data,
        [kind]: { ...record, ...(typeof changes === 'function' ? changes(record) : changes) },
      }
    },
    { ...options, eventName },
  )
}
