/*
 * Adds, removes and renames tags on documents and keeps the list of recently used names in step.
 * An addition to one document checks the names first, then writes the document and the recent
 * names side by side under one correlation id. Renamings run one after another, each changing the
 * saved views and then the documents in batches; a note keeps those under way for the next start,
 * and a map leads a later renaming to the name that is still on its way. Changes to whole lists go
 * through the bulk runner.
 */
import { chunk, omit } from 'lodash-es'
import type { DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import { doBulkActionOnDocs } from '#/documents/bulk/bulkRunner'
import { followLater } from '#/documents/followingDocuments'
import { getDocument } from '#/documents/stateGetters'
import {
  addTagNamesToRecentlyUsedTags,
  removeTagNamesFromRecentlyUsedTags,
} from '#/documents/tags/recentlyUsedTags'
import {
  addTagToDocObject,
  hasAnyTag,
  hasTag,
  keepTagNamesThatExist,
  removeTagFromDocObject,
} from '#/documents/tags/tagRecords'
import {
  type DocumentOperationOptions,
  updateDocument,
  updateDocuments,
} from '#/documents/updateDocument'
import { makeDocsWithTagNameQuery } from '#/filters-compiler/selectors'
import { renameTagInQuery } from '#/filters-compiler/tagNames'
import { followsFromAccountEnd } from '#/foundations/accountWork'
import type { Document, DocumentTag } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName } from '#/foundations/documents/tagNames'
import { makeLogger } from '#/foundations/logger'
import type { MangoQuery } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { accountNote } from '#/store/accountNote'
import { updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { TAG_RENAMED_EVENT_NAME, TAG_RENAMED_IN_VIEWS_EVENT_NAME } from '#/syncing/steeringEvents'

const logger = makeLogger('tags')

/**
 * Partial, since a call that stops at an invalid name resolves to an empty object instead of
 * throwing.
 */
type TagUpdateResult = Partial<DatabaseUpdateResult<Document | null>>

const BULK_BATCH_SIZE = 200
const RENAME_BATCH_SIZE = 50

/**
 * An id that the caller passes is kept, so the writes can join a larger action. An empty string
 * counts as none.
 */
export const withCorrelationId = <O extends DocumentOperationOptions>(options: O) => ({
  ...options,
  correlationId: options.correlationId || ulid(),
})

export function toastInvalidTagName(validationError: Error, name?: string): void {
  const suffix = name === undefined ? '' : ` (tag name: ${name})`
  createToast({ content: validationError.message + suffix, category: 'error' })
}

/** One document. */

export async function addTag(
  docId: string,
  name: string,
  options: DocumentOperationOptions,
): Promise<TagUpdateResult> {
  const { validationError } = cleanAndValidateTagName(name)
  if (validationError) {
    toastInvalidTagName(validationError)
    return {}
  }
  // Made once, before both writes; if each made its own, they would no longer belong to one
  // action.
  const writeOptions = withCorrelationId(options)
  const [result] = await Promise.all([
    updateDocument(docId, (doc) => addTagToDocObject(doc, name), {
      ...writeOptions,
      eventName: 'document-tag-added',
    }),
    writeOptions.userInteraction && addTagNamesToRecentlyUsedTags([name], writeOptions),
  ])
  return result
}

export async function addTags(
  docId: string,
  names: string[],
  { type, ...options }: DocumentOperationOptions & { type?: DocumentTag['type'] },
): Promise<TagUpdateResult> {
  // All names are checked before the update starts, so one invalid name means that none is added.
  // It also keeps addTagToDocObject from throwing halfway through the update.
  for (const name of names) {
    const { validationError } = cleanAndValidateTagName(name)
    if (validationError) {
      toastInvalidTagName(validationError, name)
      return {}
    }
  }
  const writeOptions = withCorrelationId(options)
  const [result] = await Promise.all([
    updateDocument(
      docId,
      (doc) => {
        for (const name of names) {
          addTagToDocObject(doc, name, type)
        }
      },
      { ...writeOptions, eventName: 'document-tag-added' },
    ),
    addTagNamesToRecentlyUsedTags(names, writeOptions),
  ])
  return result
}

type RemoveTagOptions = DocumentOperationOptions & { showToast?: boolean }

export const removeTag = (
  docId: string,
  name: string,
  options: RemoveTagOptions,
): Promise<TagUpdateResult> =>
  removeTagsOfDocument(docId, [name], options, 'document-tag-removed', 'Tag removed')

/**
 * Takes several names off in one update, with the event name and toast text chosen by the caller.
 * Names go by their lower-case key, and those that the document doesn't have are passed over.
 */
export async function removeTagsOfDocument(
  docId: string,
  names: string[],
  { showToast = false, ...options }: RemoveTagOptions,
  eventName: string,
  toastContent: string,
): Promise<TagUpdateResult> {
  const writeOptions = withCorrelationId(options)
  const [result] = await Promise.all([
    updateDocument(
      docId,
      (doc) => {
        for (const name of names) {
          removeTagFromDocObject(doc, name)
        }
      },
      { ...writeOptions, eventName },
    ),
    removeTagNamesFromRecentlyUsedTags(names, writeOptions),
  ])
  // Reached only when both writes have succeeded. The toast offers Undo only if the options ask
  // for it, and then for the document's event.
  if (showToast) {
    createToast({
      content: toastContent,
      category: 'success',
      undoableUserEventId: writeOptions.isUndoable ? result.userEvent?.id : undefined,
    })
  }
  return result
}

export async function toggleTag(
  docId: string,
  name: string,
  options: DocumentOperationOptions,
): Promise<TagUpdateResult> {
  const doc = await getDocument(docId)
  if (!doc) {
    throw new Error('Document does not exist')
  }
  // Exact letters count: with news on the document, toggling News gives false here, and the tag is
  // replaced rather than removed.
  const isPresent = hasTag(doc.tags, name)
  const { validationError } = cleanAndValidateTagName(name)
  // An invalid name is refused only when it would be added; one that a document already has can
  // still be toggled off.
  if (!isPresent && validationError) {
    toastInvalidTagName(validationError)
    return {}
  }
  const writeOptions = withCorrelationId(options)
  // The update decides again from the document it is handed, which may have changed since the read
  // above. The earlier answer only steers the recent names.
  const [result] = await Promise.all([
    updateDocument(
      docId,
      (it) =>
        hasAnyTag(it.tags, [name]) ? removeTagFromDocObject(it, name) : addTagToDocObject(it, name),
      { ...writeOptions, eventName: 'document-tag-toggled' },
    ),
    isPresent
      ? removeTagNamesFromRecentlyUsedTags([name], writeOptions)
      : addTagNamesToRecentlyUsedTags([name], writeOptions),
  ])
  return result
}

/** Renaming, in the documents and in the queries of saved views. */

let lastRenaming: Promise<unknown> = Promise.resolve()
/** Those that are still being given to documents, by the old ones: people see these until the end. */
const namesToCome = new Map<string, string>()

interface Renaming {
  prevTagNames: string[]
  newTagName: string
}

/** What documents have yet to follow, by correlation id, oldest first: the app may end meanwhile. */
const getRenamingsNote = () => accountNote<Record<string, Renaming>>('tagRenamings')

/**
 * Resolves when views, documents and recent names are done, and rejects if one of them fails. An
 * invalid new name gives a toast and changes nothing.
 */
export async function renameTags({
  prevTagNames,
  newTagName,
  options,
}: Renaming & { options: DocumentOperationOptions }): Promise<void> {
  const { cleanTagName, validationError } = cleanAndValidateTagName(newTagName)
  if (validationError) {
    toastInvalidTagName(validationError, newTagName)
    return
  }
  const writeOptions = withCorrelationId(options)
  const { correlationId } = writeOptions
  // If a is still becoming B, a request to rename a to C is turned into B to C, because by its
  // turn the documents will have B. This must happen before the map is set for this call.
  const tagNames = prevTagNames.map((name) => namesToCome.get(name) ?? name)
  // Written before the first wait, so that an app that ends at any later point finds the entry.
  // The entries of other renamings are kept.
  getRenamingsNote().write({
    ...getRenamingsNote().read(),
    [correlationId]: { prevTagNames: tagNames, newTagName: cleanTagName },
  })

  // The ids are looked up only when the renaming's turn has come, so they include documents that
  // the one before has just given this name. 120 ids make batches of 50, 50 and 20, written one
  // after another.
  const renameInDocuments = async (prevTagName: string) => {
    const ids = await database.collections.documents.findIds(makeDocsWithTagNameQuery(prevTagName))
    for (const batch of chunk(ids, RENAME_BATCH_SIZE)) {
      await updateDocuments(
        batch,
        (doc) => {
          // Somebody may have taken it off meanwhile.
          if (keepTagNamesThatExist(doc.tags, [prevTagName], 'case-insensitive').length > 0) {
            // Goes by the lower-case key, so a tag that differs from the old name only in case is
            // renamed as well.
            removeTagFromDocObject(doc, prevTagName)
            // Put on anew also where the document has it: another device may be taking that one off.
            removeTagFromDocObject(doc, cleanTagName)
            // As both names are gone by now, this makes a new entry with the current time and the
            // type manual. Without the removal above, a tag of the same name would be left as it
            // was.
            addTagToDocObject(doc, cleanTagName)
          }
        },
        { ...writeOptions, eventName: TAG_RENAMED_EVENT_NAME, errorMessageIfNothingFound: false },
      )
    }
  }

  // First: what fails can be renamed again, but not what asks for a tag that is gone.
  const renameInViews = () =>
    updateState(
      ({ persistent }) => {
        for (const view of Object.values(persistent.filteredViews ?? {})) {
          if (view.query) {
            // The old names are replaced one after another in the same query, so merging a and b
            // into C turns tag:a OR tag:b into tag:"C" OR tag:"C".
            view.query = tagNames.reduce(
              (query, prevTagName) => renameTagInQuery(query, prevTagName, cleanTagName),
              view.query,
            )
          }
        }
      },
      { ...writeOptions, eventName: TAG_RENAMED_IN_VIEWS_EVENT_NAME },
    )
  // Waits for the renaming before it, then for the views; only then do the documents start, with
  // several old names handled at the same time.
  const renaming = lastRenaming
    .then(renameInViews)
    .then(() => Promise.all(tagNames.map(renameInDocuments)))
  // The queue goes on after a failure: without the catch, one failed renaming would make each
  // later one fail too. The caller still gets the error through `renaming`.
  lastRenaming = renaming.catch(() => {})
  for (const name of prevTagNames) {
    namesToCome.set(name, cleanTagName)
  }
  try {
    await Promise.all([
      followLater(renaming),
      removeTagNamesFromRecentlyUsedTags(tagNames, writeOptions),
      addTagNamesToRecentlyUsedTags([cleanTagName], writeOptions),
    ])
  } finally {
    // Runs after a failure too, so a failed renaming isn't taken up at the next start. The note is
    // read afresh, since other renamings may have changed it meanwhile.
    getRenamingsNote().write(omit(getRenamingsNote().read(), correlationId))
    for (const name of prevTagNames) {
      // A later renaming may have given this name a newer target. If a went to B and then to C,
      // the end of the first finds C here and leaves it for the second.
      if (namesToCome.get(name) === cleanTagName) {
        namesToCome.delete(name)
      }
    }
  }
}

/** Goes on with what was being renamed as the app ended. */
export async function resumeRenamingTags(): Promise<void> {
  // The calls queue up in the order of the note, as each takes its place before it first waits.
  // With the old correlation id, each overwrites its own entry instead of adding another.
  const renamings = Object.entries(getRenamingsNote().read() ?? {}).map(
    ([correlationId, renaming]) =>
      renameTags({
        ...renaming,
        options: { correlationId, isUndoable: false, userInteraction: null },
      }),
  )
  // However many renamings fail, there is at most one toast, and none when the error follows from
  // the end of the account.
  await Promise.all(renamings).catch((error) => {
    logger.error('Could not go on with renaming a tag', { error })
    if (!followsFromAccountEnd(error)) {
      createToast({ content: 'The tag could not be renamed', category: 'error' })
    }
  })
}

export const renameTag = ({
  prevTagName,
  ...rest
}: {
  prevTagName: string
  newTagName: string
  options: DocumentOperationOptions
}): Promise<void> => renameTags({ ...rest, prevTagNames: [prevTagName] })

/** Many documents. */

export const changeTagsOfAll = (
  docQuery: MangoQuery,
  change: (doc: Document) => void,
  options: Parameters<typeof doBulkActionOnDocs>[0]['options'],
  { progress, done }: { progress: string; done: string },
): ReturnType<typeof doBulkActionOnDocs> =>
  doBulkActionOnDocs({
    docQuery,
    batchSize: BULK_BATCH_SIZE,
    options,
    // A batch in which no document is found any more, perhaps because they were deleted meanwhile,
    // is not reported as an error.
    applyBulkActionToBatch: (ids, batchOptions) =>
      updateDocuments(ids, change, { ...batchOptions, errorMessageIfNothingFound: false }),
    // With 200 of 450 documents done, a removal shows "Removing tag from 200 / 450 documents...";
    // the last toast shows the closing text instead.
    createToastOptions: ({ eventId, updatedDocsCount, totalDocsToUpdateCount, isFinished }) => ({
      content: isFinished
        ? done
        : `${progress} ${updatedDocsCount} / ${totalDocsToUpdateCount} documents...`,
      category: 'success',
      undoableUserEventId: eventId,
    }),
  })

/**
 * The documents and the recent names change under one correlation id. The name leaves the recent
 * list even if the query finds no documents.
 */
export async function removeTagFromAllDocsInList({
  listQuery,
  tagName,
  options,
}: {
  listQuery: MangoQuery
  tagName: string
  options: DocumentOperationOptions
}): Promise<void> {
  const writeOptions = withCorrelationId(options)
  await Promise.all([
    changeTagsOfAll(
      listQuery,
      (doc) => removeTagFromDocObject(doc, tagName),
      { ...writeOptions, eventName: 'tag-removed-from-all-documents-in-list' },
      { progress: 'Removing tag from', done: `${tagName} tag removed` },
    ),
    removeTagNamesFromRecentlyUsedTags([tagName], writeOptions),
  ])
}

/** Does not wait for the documents to change. */
export function removeTagFromAllDocs({
  tagName,
  options,
}: {
  tagName: string
  options: DocumentOperationOptions
}): void {
  // The query is built from the tag itself, so the list consists of the documents that have it.
  void removeTagFromAllDocsInList({
    listQuery: makeDocsWithTagNameQuery(tagName),
    tagName,
    options,
  })
}
