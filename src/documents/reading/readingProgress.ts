import type { DatabaseUpdateOptions, DatabaseUpdateResult } from '#/database/collection'
import {
  forgetSpokenPlace,
  updateReadingPositionInDocData,
  updateTTSPositionInDocData,
} from '#/documents/documentMutators'
import { type DocumentOperationOptions, updateDocument } from '#/documents/updateDocument'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { isFirstClassDocument, isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import type { Document, ReadingPosition, TtsPosition } from '#/foundations/documents/documentTypes'
import { audioPlayer } from '#/platform/audioPlayer'
import { SILENT_STATES } from '#/platform/audioPlayer/types'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'

type UpdateResult = DatabaseUpdateResult<Document | null>

export type UpdateReadingPositionOptions = DatabaseUpdateOptions & {
  /** Also stores a position that is not the furthest one. */
  force?: boolean
  allowExperienceGain?: boolean
  showToast?: boolean
  toastContent?: string
}

/** The furthest position reached. */
export async function updateReadingPosition(
  docId: string,
  position: ReadingPosition,
  {
    force = false,
    allowExperienceGain = false,
    showToast = false,
    toastContent,
    ...options
  }: UpdateReadingPositionOptions,
): Promise<UpdateResult> {
  const correlationId = String(Math.random())
  const result = await updateDocument(
    docId,
    (doc) =>
      updateReadingPositionInDocData(doc, position, { force, allowExperienceGain, correlationId }),
    { ...options, correlationId },
  )
  if (showToast || toastContent) {
    createToast({
      content:
        toastContent ||
        (position.scrollDepth === 1 ? 'Marked as read' : 'Reading position updated'),
      category: 'success',
      // The reading view then scrolls back to where it was.
      eventToEmitOnUndo: 'reading-position-update-undone',
      undoableUserEventId: options.isUndoable ? result.userEvent?.id : undefined,
    })
  }
  return result
}

/** Whoever moves a text that has just opened is still opening it; later, they go on with one that lay open. */
const OPENING_MS = 15_000

/**
 * The last position, wherever it was. Where somebody has listened to before, as on another device, is no
 * longer the last. Nor is a place that was noted down (`madeAt`) before the text was opened again.
 *
 * Whoever goes on with a text that lay open has opened it again: a place that another device sends later, but left
 * before, must not win. The app hears of it as "document-gone-on-with".
 */
export async function updateScrollPosition(
  docId: string,
  position: ReadingPosition,
  options: DatabaseUpdateOptions,
): Promise<UpdateResult> {
  const isSpoken =
    globalState.getState().tts?.playingDocId === docId &&
    !SILENT_STATES.includes(await audioPlayer.getState())
  let isGoneOnWith = false
  const result = await updateDocument(
    docId,
    (doc) => {
      if (wasOpenedSince(doc, options)) {
        return
      }
      if (!options.madeAt && doc.lastOpenedAt && Date.now() - doc.lastOpenedAt > OPENING_MS) {
        doc.lastOpenedAt = Date.now()
        isGoneOnWith = true
      }
      doc.currentScrollPosition = isPlaceInTranscript(doc, position)
        ? {
            ...position,
            scrollDepth: doc.currentScrollPosition?.scrollDepth ?? position.scrollDepth,
          }
        : position
      if (!isSpoken) {
        forgetSpokenPlace(doc)
      }
    },
    { ...options, isUndoable: false },
  )
  if (isGoneOnWith) {
    appEventEmitter.emit('document-gone-on-with', docId)
  }
  return result
}

const wasOpenedSince = ({ lastOpenedAt }: Document, { madeAt }: { madeAt?: number }): boolean =>
  madeAt !== undefined && (lastOpenedAt ?? 0) > madeAt

/** Once a video was seen to its end, the stored depth is where its player goes on when it is watched again. */
const isPlaceInTranscript = (doc: Document, { serializedPosition }: ReadingPosition): boolean =>
  Boolean(serializedPosition) &&
  isYouTubeUrl(doc.url ?? '') &&
  doc.readingPosition?.scrollDepth === 1

/**
 * Highlights and notes are not read aloud, so they are left alone. So is what somebody has opened since the voice was
 * heard (`madeAt`).
 */
export const updateDocumentTTSPosition = (
  docId: string,
  chunkId: string | null | undefined,
  ttsPosition: TtsPosition | null | undefined,
  readingPosition: ReadingPosition | null | undefined,
  options: DocumentOperationOptions & { eventName: string },
): Promise<UpdateResult> =>
  updateDocument(
    docId,
    (doc) => {
      if (!isFirstClassDocument(doc) || wasOpenedSince(doc, options)) {
        return
      }
      updateTTSPositionInDocData(chunkId, doc, ttsPosition)
      if (readingPosition) {
        updateReadingPositionInDocData(doc, readingPosition, { allowExperienceGain: true })
      }
    },
    // Another device may have deleted it while it was read aloud.
    { ...options, errorMessageIfNothingFound: false },
  )
