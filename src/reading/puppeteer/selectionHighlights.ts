import type { SelectionInfo, SelectionOptions } from '#/content-frame/messages'
import { database } from '#/database/database'
import {
  createHighlight,
  createHighlightDocumentObject,
  deleteHighlights,
  isGenerated,
  mergeHighlights,
  updateHighlight,
} from '#/documents/highlights/highlights'
import { getDocuments } from '#/documents/stateGetters'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { delay } from '#/foundations/delay'
import { LocationSchemaVersion } from '#/foundations/documents/documentEnums'
import type {
  DocumentTags,
  Highlight,
  SourceSpecificData,
} from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { UserInteraction } from '#/foundations/stateTypes'
import { captureException } from '#/platform/crashReporter'
import type { ContentFrameOperations } from '#/reading/puppeteer/contentFrameOperations'
import { getContentFrameInfo } from '#/reading/puppeteer/contentFrameStatus'
import { focusedHighlightIdState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { setFocusedHighlightId } from '#/store/transientState'

/** From what is selected in the open document to a stored highlight. */

const logger = makeLogger('selectionHighlights')

/** A highlight is seen at once when the page is that quick, and stored without it when not. */
const LONGEST_WAIT_FOR_DRAWING_MS = 50

export interface HighlightedView {
  operations: ContentFrameOperations
  docId: string | undefined
  sourceUrl: string | undefined
  /** The document came in several chunks. */
  isSplit: boolean
  preCreateOrResizeHighlight?: () => void
}

export interface HighlightArguments {
  selector?: string
  selectionInfo?: SelectionInfo
  /** What becomes of the highlights that the new one would touch. */
  collisionOutcome?: 'merge' | 'remove'
  userInteraction?: UserInteraction
}

type HighlightDetails = Pick<Highlight, 'html' | 'markdown' | 'content' | 'location' | 'offset'>

export function makeHighlightDataFromSelectionInfo(selectionInfo: SelectionInfo): HighlightDetails {
  const { html, location, markdown, offset, text } = selectionInfo
  if (!text && !html && !markdown) {
    captureException(new Error('Highlight content is empty'), { location, offset })
  }
  return { html, location, markdown, offset, content: text }
}

/** Counted from what is selected now, so it has to be asked for before the selection goes. */
async function getSourceSpecificData({
  operations,
  isSplit,
}: HighlightedView): Promise<{ source_specific_data?: SourceSpecificData }> {
  const paragraphIndex = await operations.getFocusableElementIndexForSelection()
  const data: SourceSpecificData = {
    ...(typeof paragraphIndex === 'number' &&
      paragraphIndex >= 0 && { paragraph_index: paragraphIndex }),
    ...(isSplit && {
      locationSchema: { version: LocationSchemaVersion.Chunked, migrated_from_unchunked: false },
    }),
  }
  return Object.keys(data).length > 0 ? { source_specific_data: data } : {}
}

/** Where the selection is taken from, and which highlights it touches. */
function getSource(
  operations: ContentFrameOperations,
  { selector, selectionInfo }: HighlightArguments,
) {
  if (selectionInfo) {
    return {
      name: 'argument',
      getSelectionInfo: async () => selectionInfo,
      getHighlightIds: () =>
        operations.getHighlightIdsInSelection({ location: selectionInfo.location }),
    }
  }
  if (selector) {
    return {
      name: 'selector',
      getSelectionInfo: (options?: SelectionOptions) =>
        operations.getSelectionInfoFromSelector({ ...options, selector }),
      getHighlightIds: () => operations.getHighlightIdsInSelector({ selector }),
    }
  }
  return {
    name: 'current selection',
    // An argument that is left out would reach the page as null.
    getSelectionInfo: (options: SelectionOptions = {}) =>
      operations.getCurrentSelectionInfo(options),
    getHighlightIds: () => operations.getHighlightIdsInSelection({}),
  }
}

export function explainLongestHighlight(): void {
  createToast({
    content: 'Highlights must be under 10,000 characters in length',
    category: 'error',
  })
}

/** Gives the id of the new or surviving highlight; null when none was made. */
export async function highlight(
  view: HighlightedView,
  highlightArguments: HighlightArguments = {},
): Promise<string | null> {
  const { operations, docId, sourceUrl = '' } = view
  const { collisionOutcome = 'merge', userInteraction = 'unknown' } = highlightArguments
  view.preCreateOrResizeHighlight?.()
  const source = getSource(operations, highlightArguments)

  const touchedIds = await source.getHighlightIds()
  const [survivingId, ...otherHighlightIds] = touchedIds
  if (survivingId) {
    if (collisionOutcome === 'remove') {
      await deleteHighlights(touchedIds, { userInteraction })
      return survivingId
    }
    const selectionInfo = await source.getSelectionInfo({ shouldExpandToHighlightBounds: true })
    if (!selectionInfo) {
      throw new Error('No selection info')
    }
    const remainingHighlightDetails = {
      ...makeHighlightDataFromSelectionInfo(selectionInfo),
      ...(await getSourceSpecificData(view)),
      id: survivingId,
    }
    await mergeHighlights(
      { otherHighlightIds, remainingHighlightDetails, sourceUrl },
      { userInteraction },
    )
    return survivingId
  }

  const selectionInfo = await source.getSelectionInfo()
  if (!selectionInfo) {
    throw new Error(`No selectionInfo (from ${source.name})`)
  }
  if (selectionInfo.isHighlightableRangeResult.reason === 'too-long') {
    explainLongestHighlight()
    void operations.readingPage?.clearSelection()
    return null
  }
  const record = createHighlightDocumentObject({
    ...makeHighlightDataFromSelectionInfo(selectionInfo),
    ...(await getSourceSpecificData(view)),
    parent: requireDocId(docId),
  })
  appEventEmitter.emit('content-frame:highlight-about-to-be-created', {
    id: record.id,
    userInteraction,
  })
  const drawing = operations.addHighlights([record], true).catch((error) => {
    // The reader may have left by now, and keeps what they chose.
    logger.warn('A new highlight could not be drawn', { error: String(error) })
  })
  await Promise.race([drawing, delay(LONGEST_WAIT_FOR_DRAWING_MS)])
  return (await store(view, record, userInteraction)) ? record.id : null
}

function requireDocId(docId: string | undefined): string {
  if (!docId) {
    throw new Error('No document ID for article')
  }
  return docId
}

/** False when it could not be stored; it stays neither in the page nor in focus then. */
async function store(
  { operations }: HighlightedView,
  record: Highlight,
  userInteraction: UserInteraction,
): Promise<boolean> {
  try {
    await createHighlight(record, {}, { userInteraction })
    return true
  } catch (error) {
    logger.error('A highlight could not be stored', { error: String(error) })
    if (focusedHighlightIdState.getState().focusedHighlightId === record.id) {
      setFocusedHighlightId(null)
    }
    operations.removeHighlights([record.id]).catch(() => {
      // The page takes it out by itself when it is next compared with the library.
    })
    return false
  }
}

/** The reader has let go of the edge of a highlight. */
export async function resizeHighlight(
  view: HighlightedView,
  { highlightId, userInteraction = 'unknown' }: { highlightId: string } & HighlightArguments,
): Promise<void> {
  const { operations, sourceUrl = '' } = view
  const page = operations.readingPage!
  view.preCreateOrResizeHighlight?.()
  try {
    const selectionInfo = await page.getSelectionInfoForResizingHighlight()
    if (!selectionInfo) {
      throw new Error('No selectionInfo')
    }
    const touchedIds = await operations.getHighlightIdsInSelection({
      location: selectionInfo.location,
    })
    const otherHighlightIds = touchedIds.filter((id) => id !== highlightId)
    const sourceSpecificData = await getSourceSpecificData(view)

    if (otherHighlightIds.length > 0) {
      const wholeInfo = await page.getSelectionInfoForResizingHighlight({
        shouldExpandToHighlightBounds: true,
      })
      if (!wholeInfo) {
        throw new Error('No selection info (using current selection)')
      }
      const remainingHighlightDetails = {
        ...makeHighlightDataFromSelectionInfo(wholeInfo),
        ...sourceSpecificData,
        id: highlightId,
      }
      await mergeHighlights(
        { otherHighlightIds, remainingHighlightDetails, sourceUrl },
        { userInteraction },
      )
      return
    }

    const stored = await database.collections.documents.findOne<Highlight>(highlightId)
    if (!stored) {
      throw new Error("Can't get existing highlight from database")
    }
    if (stored.location === selectionInfo.location) {
      await page.resetHighlightResizeStateIfWaitingForRender(highlightId)
      return
    }
    await updateHighlight(highlightId, {
      ...makeHighlightDataFromSelectionInfo(selectionInfo),
      ...sourceSpecificData,
    })
  } catch (error) {
    logger.error('resizeHighlight errored', { error: String(error) })
    await page.resetHighlightResizeStateIfWaitingForRender(highlightId)
    throw error
  }
}

/**
 * Highlights texts that something else has picked out of the document `parent`, where the reader has marked
 * nothing. Gives the ids of the highlights that were made or extended.
 */
export async function highlightMatchingTextBlocks(
  view: HighlightedView,
  {
    highlights: texts = [],
    parent = requireDocId(view.docId),
    tags = {},
    userInteraction = 'unknown',
  }: {
    highlights?: string[]
    parent?: string
    tags?: DocumentTags
    userInteraction?: UserInteraction
  } = {},
): Promise<string[]> {
  const { operations, sourceUrl = '' } = view
  const made = new Set<string>()
  for (const text of texts) {
    // To search a whole book takes a while, in which the reader may have left it.
    if (getContentFrameInfo().stateAtTimeOfInitialization?.docId !== parent) {
      throw new Error('Another document is open')
    }
    try {
      await operations.readingPage?.selectMatchingText(text)
    } catch (error) {
      logger.warn('Text selection in content frame failed.', { error: String(error) })
      continue
    }
    const selectionInfo = await operations.getCurrentSelectionInfo({
      shouldExpandToHighlightBounds: true,
    })
    if (!selectionInfo) {
      throw new Error('No selectionInfo')
    }
    const touchedIds = await operations.getHighlightIdsInSelection({
      location: selectionInfo.location,
    })
    const touched = await getDocuments<Highlight>(touchedIds)
    if (!touched.every(isGenerated)) {
      // What the reader has marked, word by word, stays as it is.
      continue
    }
    const [survivingId, ...otherHighlightIds] = touchedIds
    const details = makeHighlightDataFromSelectionInfo(selectionInfo)
    if (survivingId) {
      const surviving = touched.find(({ id }) => id === survivingId)
      const isWithin = surviving?.location === selectionInfo.location
      if (isWithin && otherHighlightIds.length === 0) {
        continue
      }
      await mergeHighlights(
        {
          otherHighlightIds,
          remainingHighlightDetails: { ...details, id: survivingId },
          sourceUrl,
        },
        { userInteraction },
      )
      for (const id of otherHighlightIds) {
        made.delete(id)
      }
      made.add(survivingId)
    } else {
      const record = createHighlightDocumentObject({
        ...details,
        parent,
        source_specific_data: { generated: true },
        tags,
      })
      // At once: the next passage may touch it.
      await operations.addHighlights([record])
      if (await store(view, record, userInteraction)) {
        made.add(record.id)
      }
    }
  }
  // A passage that was left alone would stay selected.
  void operations.readingPage?.clearSelection()
  return [...made]
}
