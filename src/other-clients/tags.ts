import { makeGlobalTagData } from '#/database/tags/globalTags'
import { doBulkActionOnDocs } from '#/documents/bulk/bulkRunner'
import { addTagNamesToRecentlyUsedTags } from '#/documents/tags/recentlyUsedTags'
import {
  addTagToDocObject,
  keepTagNamesThatExist,
  removeTagFromDocObject,
} from '#/documents/tags/tagRecords'
import {
  BULK_BATCH_SIZE,
  makeToastBuilder,
  removeTagsOfDocument,
  toastInvalidTagName,
  updateTagsOfBatch,
  withCorrelationId,
} from '#/documents/tags/tags'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import { makeDocsWithTagNameQuery, mangoSelectorCombinators } from '#/filters-compiler/selectors'
import type { DocumentTag, DocumentTags, GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName, cleanUpTagNames } from '#/foundations/documents/tagNames'
import type { MangoQuery } from '#/foundations/stateTypes'
import { pluralize } from '#/foundations/text/text'

export function convertDocumentTagToGlobalTag(
  tag: DocumentTag,
  onError?: 'throw' | 'warn',
): GlobalTag {
  const globalTag = makeGlobalTagData(tag.name, onError)
  return { ...globalTag, lastAssignedAt: tag.created || globalTag.lastAssignedAt }
}

export const convertGlobalTagToDocumentTag = (
  { name, lastAssignedAt }: GlobalTag,
  type: DocumentTag['type'],
): DocumentTag => ({ name, created: lastAssignedAt, type })

export function keepTagNamesThatDontExist(
  tags: DocumentTags | null | undefined,
  names: string[],
): string[] {
  const existingNames = keepTagNamesThatExist(tags, names)
  return cleanUpTagNames(names).filter((name) => !existingNames.includes(name))
}

export const removeTags = (
  docId: string,
  names: string[],
  options: DocumentOperationOptions & { showToast?: boolean },
): ReturnType<typeof removeTagsOfDocument> =>
  removeTagsOfDocument(docId, names, options, 'document-tags-removed', 'Tags removed')

export async function addTagToAllDocsInList({
  listQuery,
  tagName,
  options,
}: {
  listQuery: MangoQuery
  tagName: string
  options: DocumentOperationOptions
}): Promise<void> {
  const { cleanTagName, validationError } = cleanAndValidateTagName(tagName)
  if (validationError) {
    toastInvalidTagName(validationError)
    return
  }
  const writeOptions = withCorrelationId(options)
  await Promise.all([
    doBulkActionOnDocs({
      docQuery: listQuery,
      batchSize: BULK_BATCH_SIZE,
      options: { ...writeOptions, eventName: 'tag-added-to-all-documents-in-list' },
      applyBulkActionToBatch: updateTagsOfBatch((doc) => addTagToDocObject(doc, cleanTagName)),
      createToastOptions: makeToastBuilder(
        `Adding ${cleanTagName} tag to`,
        `${cleanTagName} tag added`,
      ),
    }),
    addTagNamesToRecentlyUsedTags([tagName], writeOptions),
  ])
}

export async function removeTagsFromAllDocs({ tagNames }: { tagNames: string[] }): Promise<void> {
  if (tagNames.length === 0) {
    return
  }
  const writeOptions = withCorrelationId({ userInteraction: 'click' })
  const word = pluralize('tag', tagNames.length)
  await Promise.all([
    doBulkActionOnDocs({
      docQuery: {
        selector: mangoSelectorCombinators.$or(
          tagNames.map((name) => makeDocsWithTagNameQuery(name).selector),
        ),
      },
      batchSize: BULK_BATCH_SIZE,
      options: { ...writeOptions, eventName: 'tags-removed-from-all-documents-in-list' },
      applyBulkActionToBatch: updateTagsOfBatch((doc) => {
        for (const name of keepTagNamesThatExist(doc.tags, tagNames, 'case-insensitive')) {
          removeTagFromDocObject(doc, name)
        }
      }),
      createToastOptions: makeToastBuilder(
        `Removing ${word} from`,
        `${tagNames.length} ${word} removed`,
      ),
    }),
    addTagNamesToRecentlyUsedTags(tagNames, writeOptions),
  ])
}
