/*
 * Converts tags between their document and account forms, and adds or removes them on one document
 * or many. Changes to many documents go through `changeTagsOfAll`, which gets a query, a function
 * that edits each document, and the toast texts. The names are noted as recently used alongside,
 * with the same write options, so both writes carry one correlation id.
 */
import { makeGlobalTagData } from '#/database/tags/globalTags'
import { addTagNamesToRecentlyUsedTags } from '#/documents/tags/recentlyUsedTags'
import {
  addTagToDocObject,
  keepTagNamesThatExist,
  removeTagFromDocObject,
} from '#/documents/tags/tagRecords'
import {
  changeTagsOfAll,
  removeTagsOfDocument,
  toastInvalidTagName,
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
  // The tag's creation time becomes the time of last assignment; a time of 0 falls back to the one
  // `makeGlobalTagData` set. The function below maps it back, so a tag survives the round trip.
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
  // The names are cleaned first, so what comes back may differ from what was passed: 'art\n'
  // returns as 'art'.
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
  // Checked before anything is written, so an invalid name ends in a toast with no document
  // touched.
  const { cleanTagName, validationError } = cleanAndValidateTagName(tagName)
  if (validationError) {
    toastInvalidTagName(validationError)
    return
  }
  const writeOptions = withCorrelationId(options)
  // Both writes run at once. If one rejects, the caller gets the error, but the other is not
  // stopped.
  await Promise.all([
    changeTagsOfAll(
      listQuery,
      (doc) => addTagToDocObject(doc, cleanTagName),
      { ...writeOptions, eventName: 'tag-added-to-all-documents-in-list' },
      { progress: `Adding ${cleanTagName} tag to`, done: `${cleanTagName} tag added` },
    ),
    addTagNamesToRecentlyUsedTags([tagName], writeOptions),
  ])
}

export async function removeTagsFromAllDocs({ tagNames }: { tagNames: string[] }): Promise<void> {
  // Without names there is nothing to look for, and going on would announce '0 tags removed'.
  if (tagNames.length === 0) {
    return
  }
  const writeOptions = withCorrelationId({ userInteraction: 'click' })
  const word = pluralize('tag', tagNames.length)
  // One selector for each name, joined with `$or` below, so a document needs just one of the tags
  // to be found.
  const selectors = tagNames.map((name) => makeDocsWithTagNameQuery(name).selector)
  await Promise.all([
    changeTagsOfAll(
      { selector: mangoSelectorCombinators.$or(selectors) },
      (doc) => {
        // A document found through one name may lack the others, so only names it has are removed.
        // Case is ignored: 'news' also takes 'News' away.
        for (const name of keepTagNamesThatExist(doc.tags, tagNames, 'case-insensitive')) {
          removeTagFromDocObject(doc, name)
        }
      },
      { ...writeOptions, eventName: 'tags-removed-from-all-documents-in-list' },
      { progress: `Removing ${word} from`, done: `${tagNames.length} ${word} removed` },
    ),
    addTagNamesToRecentlyUsedTags(tagNames, writeOptions),
  ])
}
