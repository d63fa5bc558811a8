import { useEffect, useRef } from 'react'
import type { SpokenPlace } from '#/content-frame/messages'
import { calculateDocumentReadingProgress } from '#/content-frame/scrolling/scrollDepth'
import { updateDocumentTTSPosition } from '#/documents/reading/readingProgress'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { logFailure } from '#/listening/logFailure'
import { TrackPlayerState, useTrackPlayerState } from '#/listening/trackPlayerState'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { globalState } from '#/store/state/globalState'
import { HEARD_OUT_EVENT_NAME } from '#/syncing/steeringEvents'

const logger = makeLogger('useManageTtsPosition')

/** The last spoken place may be stored only after the pause or the stop. */
const LAST_PLACE_MS = 5000

/** What was listened to without the page counts as read when the reader is back. */
export function useManageTtsPosition(
  doc: Document | null,
  isLoaded: boolean,
  chunks: WebviewDocumentChunk[],
  keepPlace: (madeAt?: number) => void,
): void {
  const tts = globalState((state) => state.tts)
  const isActive = globalState((state) => state.mobileAppState === 'active')
  const playerState = useTrackPlayerState()
  const handledState = useRef(playerState)
  const heardDocId = useRef<string>(undefined)
  const silentSince = useRef<number>(undefined)
  const docId = doc?.id
  const ttsPosition = doc?.ttsPosition
  const chunkId = doc?.source_specific_data?.['current_chunk_id'] as string | undefined

  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): who comes back to a text has yet to listen
  useEffect(() => () => void (heardDocId.current = undefined), [docId])

  // biome-ignore lint/correctness/useExhaustiveDependencies: only these tell that the voice has stopped, or that its place was stored
  useEffect(() => {
    const isNew = playerState !== TrackPlayerState.Loading && playerState !== handledState.current
    const isSilent =
      playerState !== TrackPlayerState.Playing && playerState !== TrackPlayerState.Loading
    if (tts && !isSilent) {
      heardDocId.current = tts.playingDocId
      silentSince.current = undefined
    } else {
      silentSince.current ??= Date.now()
    }
    if (!isActive || !(isNew || isSilent) || !isLoaded) {
      return
    }
    handledState.current = playerState
    // Who only opens a text doesn't know whether somebody has read on elsewhere since.
    if (docId && heardDocId.current === docId && ttsPosition && chunkId) {
      const { current: since = Date.now() } = silentSince
      const madeAt = Date.now() - since > LAST_PLACE_MS ? since : undefined
      // Left standing, it would win over all reading that follows.
      keepPlace(madeAt)
      turnIntoReadingPosition(docId, { ...ttsPosition, chunkId }, chunks, madeAt).catch((error) => {
        logger.error('The spoken place was not stored', { error })
      })
    }
  }, [playerState, isActive, isLoaded, ttsPosition])

  // biome-ignore lint/correctness/useExhaustiveDependencies: only who comes back is led to the spoken place
  useEffect(() => {
    const isSpokenHere = tts !== null && tts.playingDocId === docId
    if (
      isActive &&
      isLoaded &&
      isSpokenHere &&
      ttsPosition &&
      playerState !== TrackPlayerState.Playing
    ) {
      contentFrame
        .mobileScrollToTtsPosition(tts.playingChunkId, ttsPosition, false)
        .catch(logFailure)
    }
  }, [isActive, isLoaded])
}

async function turnIntoReadingPosition(
  docId: string,
  ttsPosition: SpokenPlace,
  chunks: WebviewDocumentChunk[],
  madeAt: number | undefined,
): Promise<void> {
  const position = await contentFrame.mobileGetScrollDepthFromTtsPosition(ttsPosition)
  const progress =
    position &&
    calculateDocumentReadingProgress(chunks, position.chunkIndex, position.scrollDepthWithinChunk)
  await updateDocumentTTSPosition(
    docId,
    null,
    null,
    progress && { scrollDepth: progress.relativeProgress, serializedPosition: null },
    {
      eventName: HEARD_OUT_EVENT_NAME,
      userInteraction: null,
      madeAt,
    },
  )
}
