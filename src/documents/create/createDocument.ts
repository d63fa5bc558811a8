import { escapeRegExp, isEqual, omit, without } from 'lodash-es'
import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import { database } from '#/database/database'
import { queueJob } from '#/documents/create/queueJob'
import { DOCUMENT_IS_GONE } from '#/documents/goneDocument'
import type { DocumentOperationOptions } from '#/documents/updateDocument'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import {
  Category,
  ContentParsingStatus,
  DocumentLocation,
  JobType,
} from '#/foundations/documents/documentEnums'
import { isPDFUrl, isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import type { Document, TransientDocumentData } from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { makeLogger } from '#/foundations/logger'
import { findVideoId, identifyPage, isSavedAs } from '#/foundations/text/identifyPage'
import { ulid } from '#/foundations/ulid'
import { captureException } from '#/platform/crashReporter'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'
import { forgetLink, noteLink } from '#/store/unsavedLinks'
import { asOneAction } from '#/syncing/foreground/runningActions'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('createDocument')

export type UpsertDocumentOptions = DatabaseUpdateOptions & {
  disableWarningForDuplicateChild?: boolean
  /** They are deleted in the write that brings the document into its parent's list. */
  replacedChildIds?: string[]
}

/**
 * Stores a whole document, links it into its parent and sets up what is held in memory beside it.
 * The writes share a correlation id, which callers find in their options for writes that follow.
 */
export async function upsertDocument<D extends Document>(
  doc: D,
  transientData: Partial<TransientDocumentData>,
  options: UpsertDocumentOptions,
): Promise<DatabaseUpdateResult<D>> {
  options.correlationId ??= ulid()
  return asOneAction(options.correlationId, () => upsertAndLink(doc, transientData, options))
}

async function upsertAndLink<D extends Document>(
  doc: D,
  transientData: Partial<TransientDocumentData>,
  options: UpsertDocumentOptions,
): Promise<DatabaseUpdateResult<D>> {
  const {
    disableWarningForDuplicateChild = false,
    replacedChildIds = [],
    ...writeOptions
  } = options

  const { documents } = database.collections
  const { parent: parentId } = doc
  let hasParent = false
  // One write: a highlight or a note that its parent doesn't list would never be seen.
  const result = await (parentId
    ? documents.upsertAndModify(
        doc,
        parentId,
        (parent) => {
          hasParent = true
          addChild(parent, doc.id, disableWarningForDuplicateChild)
          return { ...parent, children: without(parent.children, ...replacedChildIds) }
        },
        // Without its parent it is stored too: another device may have deleted that, and both can come back.
        writeOptions,
        replacedChildIds,
      )
    : documents.incrementalUpsert(doc, writeOptions))
  if (doc.category === Category.Highlight && !hasParent) {
    createToast({ content: DOCUMENT_IS_GONE, category: 'error' })
  }

  if (doc.category === Category.Highlight && typeof doc.markdown !== 'string') {
    const error = new Error(
      `Highlight created with non-string markdown property (${typeof doc.markdown})`,
    )
    if (isDevOrTest) {
      logger.error(error.message)
    } else {
      captureException(error)
    }
  }

  const initialTransientData = createInitialTransientDocumentData(transientData)
  await updateState(
    (state) => {
      if (isEqual(state.transientDocumentsData[doc.id], initialTransientData)) {
        throw new CancelStateUpdate()
      }
      state.transientDocumentsData[doc.id] = initialTransientData
      for (const id of replacedChildIds) {
        delete state.transientDocumentsData[id]
      }
    },
    omit(writeOptions, 'onSentToServer'),
  )
  return result
}

function addChild(parent: Document, childId: string, disableWarningForDuplicate: boolean): void {
  if (!parent.children) {
    logger.error('Trying to add child to parent doc without children', { parentId: parent.id })
  }
  const children = parent.children ?? []
  const isPresent = children.includes(childId)
  if (isPresent && !disableWarningForDuplicate) {
    logger.error('Trying to add child which is already present in parent doc', { childId })
  }
  parent.children = isPresent ? children : [...children, childId]
}

// Both domains of the service, and no longer name that ends like one of them.
const TWEET_URL = /[/.](?:twitter|x)\.com\/[^/]+\/status\/\d+/

/** Throws when the text is no absolute URL. */
export function getDocumentCategoryFromUrl(url: string): Category {
  if (isPDFUrl(url)) {
    return Category.PDF
  }
  if (TWEET_URL.test(url)) {
    return Category.Tweet
  }
  return isYouTubeUrl(url) ? Category.Video : Category.Article
}

export interface NewDocumentFields {
  url: string
  id?: string
  /** The page as the caller saw it; goes to the parser, not into the document. */
  html?: string
  title?: string
  author?: string
  source?: string
  firstOpenedAt?: number
  lastOpenedAt?: number
  onSentToServer?: () => void
  shouldQueueJob?: boolean
}

export interface SavedDocument {
  id: string
  wasAlreadySaved: boolean
}

async function findSavedPage(url: string): Promise<Document | undefined> {
  const page = identifyPage(url)
  const isLike = { $regex: escapeRegExp(findVideoId(url) ?? new URL(url).host) }
  const documents = await database.collections.documents.find({
    selector: {
      $or: [{ url: isLike }, { 'source_specific_data.saved_link': isLike }],
      category: { $in: [Category.Article, Category.PDF, Category.Tweet, Category.Video] },
    },
  })
  const saved = documents.filter((it) => isSavedAs(it, page))
  return saved.find((it) => it.url === url) ?? saved[0]
}

const savesInFlight = new Map<string, Promise<unknown>>()

/** Saves an address with the little that is known of it and asks the server to parse the rest. */
export async function saveNewDocument(
  fields: NewDocumentFields,
  options: DocumentOperationOptions,
): Promise<SavedDocument> {
  // A second save of the same address waits for the first, and then finds its document.
  const key = fields.id ?? identifyPage(fields.url)
  const previousSave = savesInFlight.get(key)
  const save = (async () => {
    await previousSave?.catch(() => undefined) // its own caller hears of the failure
    return saveUnlessPresent(fields, options)
  })()
  savesInFlight.set(key, save)
  try {
    return await save
  } finally {
    if (savesInFlight.get(key) === save) {
      savesInFlight.delete(key)
    }
  }
}

async function saveUnlessPresent(
  fields: NewDocumentFields,
  options: DocumentOperationOptions,
): Promise<SavedDocument> {
  const { url, html, onSentToServer, shouldQueueJob = true } = fields
  const savedDocument = fields.id
    ? await database.collections.documents.findOne(fields.id)
    : await findSavedPage(url)
  if (savedDocument) {
    if (onSentToServer) {
      setTimeout(onSentToServer)
    }
    if (shouldQueueJob) {
      readAgainIfFailed(savedDocument, html, options).catch((error) => {
        logger.warn('Could not have a page read again', { error: String(error) })
      })
    }
    return { id: savedDocument.id, wasAlreadySaved: true }
  }

  if (shouldQueueJob) {
    noteLink({ url, source: fields.source ?? '', askedAt: Date.now() })
  }
  const doc = createDocumentRecord(fields)
  const { userEvent } = await upsertDocument(
    doc,
    {},
    { ...options, eventName: 'save-new-article', ...(onSentToServer && { onSentToServer }) },
  )
  if (shouldQueueJob) {
    await orderText(doc.id, html, {
      ...options,
      correlationId: options.correlationId ?? userEvent?.correlationId,
    })
    forgetLink(url)
  }
  return { id: doc.id, wasAlreadySaved: false }
}

const orderText = (docId: string, html: string | undefined, options: DocumentOperationOptions) =>
  queueJob({
    jobType: JobType.ParseNewDocument,
    jobArguments: { docId, large: { html } },
    options,
  })

/** Whoever saves a page once more that could not be read wants its text. */
async function readAgainIfFailed(
  { id, parsed_doc_id }: Document,
  html: string | undefined,
  options: DocumentOperationOptions,
): Promise<void> {
  if (!parsed_doc_id) {
    return
  }
  const contents = await background.loadDocumentContentByIds([String(parsed_doc_id)], false)
  if (contents[parsed_doc_id]?.status === ContentParsingStatus.Failed) {
    await orderText(id, html, options)
  }
}

function createDocumentRecord({
  url,
  id = ulid().toLowerCase(),
  title = '',
  author = '',
  source,
  firstOpenedAt,
  lastOpenedAt,
}: NewDocumentFields): Document {
  const now = Date.now()
  const locations = fixBadDocumentLocationsValue(
    globalState.getState().persistent.settings.documentLocations,
  )
  return {
    id,
    url,
    category: getDocumentCategoryFromUrl(url),
    title,
    author,
    ...(source && { source }),
    image_url: '',
    children: [],
    triage_status: locations.find((it) => it !== DocumentLocation.Feed),
    saved_at: now,
    last_status_update: now,
    saved_at_history: [now],
    ...(firstOpenedAt && { firstOpenedAt }),
    ...(lastOpenedAt && { lastOpenedAt }),
  }
}

const CAPTIONS_LANGUAGE_KEY = 'qv_yt_language='

/** The language is part of the address, so each one gets a document of its own. */
export function getUrlWithCaptionsLanguage(url: string, languageCode: string): string {
  const urlWithQuery = url.includes('?') ? url : url.replace('&', '?')
  const keyAndValue = CAPTIONS_LANGUAGE_KEY + languageCode
  if (urlWithQuery.includes(CAPTIONS_LANGUAGE_KEY)) {
    return urlWithQuery.replace(new RegExp(`${CAPTIONS_LANGUAGE_KEY}[^&]*`), () => keyAndValue)
  }
  return `${urlWithQuery}${urlWithQuery.includes('?') ? '&' : '?'}${keyAndValue}`
}

export function saveNewYouTubeDocumentWithCaptionsLanguage(
  url: string,
  languageCode: string,
): Promise<SavedDocument> {
  return saveNewDocument(
    {
      source: 'Ombrel video captions language',
      url: getUrlWithCaptionsLanguage(url, languageCode),
    },
    { userInteraction: 'unknown' },
  )
}
