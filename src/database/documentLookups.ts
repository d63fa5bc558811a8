import { database } from '#/database/database'
import {
  documentHasAnnotationsQuery,
  groupDocumentsByParsedDocId,
  mangoSelectorCombinators,
} from '#/filters-compiler/selectors'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoQuery } from '#/foundations/stateTypes'

/** Whether any document of the query has highlights, tags or a note. */
export async function containsAtLeastOneDocumentWithAnnotation(
  query: MangoQuery,
): Promise<boolean> {
  const selector = mangoSelectorCombinators.$and([query.selector, documentHasAnnotationsQuery])
  return Boolean(await database.collections.documents.findOne({ ...query, selector }))
}

/** The same content can have been saved more than once. */
export async function findDocsForParsedDocIds(
  parsedDocIds: string[],
): Promise<Record<string, Document[]>> {
  const ids = parsedDocIds.map((id) => Number.parseInt(id, 10))
  return groupDocumentsByParsedDocId(
    await database.collections.documents.find({
      selector: { 'localOnly.indexFields.parsed_doc_id': { $in: ids } },
    }),
  )
}
