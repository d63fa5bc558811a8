import { sortedIndexBy } from 'lodash-es'
import { useCallback, useRef } from 'react'
import type { Document, TtsPosition, WordBoundary } from '#/foundations/documents/documentTypes'
import { logFailure } from '#/listening/logFailure'
import {
  getTTSWordBoundariesForVoice,
  getVoiceForDocument,
} from '#/listening/voices/voiceForDocument'
import { globalState } from '#/store/state/globalState'
import { fetchDocumentContent } from '#/store/syncingCalls'
import { background } from '#/syncing/gates/background'

const END_MARKER = 'e'
/** In a longer silence no word is being spoken. */
const LONGEST_SILENCE_SECONDS = 10
const REFETCH_INTERVAL_MS = 5000

/** The tables of the document's voice, by chunk id; they come with its content. */
export const getWordBoundaries = (document: Document): Record<string, WordBoundary[]> | undefined =>
  getTTSWordBoundariesForVoice(
    globalState.getState().transientDocumentsData[document.id]?.tts,
    getVoiceForDocument(document),
  )

/** The last word that has begun; before the first one, that. */
export function findWordBoundaryForTrackPosition(
  position: number,
  boundaries: readonly WordBoundary[],
): TtsPosition | undefined {
  const ofThatSecond = sortedIndexBy<readonly unknown[]>(
    boundaries,
    [Math.floor(position)],
    ([start]) => start,
  )
  let index = Math.min(ofThatSecond, boundaries.length - 1)
  if (index > 0 && boundaries[index]![0] > position) {
    index--
  }
  let found = boundaries[index]
  if (!found || found[2] === END_MARKER) {
    return undefined
  }
  for (; index < boundaries.length; index++) {
    const next = boundaries[index]!
    if (next[2] === END_MARKER) {
      continue
    }
    if (next[0] > position) {
      if (next[0] - found[0] > LONGEST_SILENCE_SECONDS) {
        return undefined
      }
      break
    }
    found = next
  }
  const [trackPos, textPos, word, paraTextPos, paraIndex] = found
  return { trackPos, textPos, word, paraTextPos, paraIndex }
}

export const loadWordBoundaries = (docId: string): Promise<unknown> =>
  Promise.resolve(fetchDocumentContent([docId], true)).catch(logFailure)

let fetching: 'no' | 'once' | 'again' = 'no'

/**
 * The server may make the tables only as it speaks. Whoever asks while they are on their way is
 * served by one more request.
 */
export async function fetchWordBoundaries(): Promise<void> {
  if (fetching !== 'no') {
    fetching = 'again'
    return
  }
  const docId = globalState.getState().tts?.playingDocId
  if (!docId) {
    return
  }
  fetching = 'once'
  background.pollLatestState(1).catch(logFailure)
  await loadWordBoundaries(docId)
  const isWantedAgain = (fetching as string) === 'again'
  fetching = 'no'
  if (isWantedAgain) {
    await fetchWordBoundaries()
  }
}

/** Calls that come too soon after the last one are dropped. */
export function useFetchWordBoundariesThrottled(): () => void {
  const fetchedAt = useRef(Number.NEGATIVE_INFINITY)
  return useCallback(() => {
    if (performance.now() - fetchedAt.current >= REFETCH_INTERVAL_MS) {
      fetchedAt.current = performance.now()
      void fetchWordBoundaries()
    }
  }, [])
}
