/*
 * Turns progress in a document into points and adds them to the persistent total.
 * addExperiencePoints passes the depth before and after, with the word count, to
 * getExperiencePoints, and writes only a positive result. For a chunked book the words are summed
 * over its spine, which must first be present in transientDocumentsData; until then nothing is
 * earned.
 */
import type { Document, ReadingPosition } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { background } from '#/syncing/gates/background'

const logger = makeLogger('experience')

const MAX_POINTS_PER_UPDATE = 1500

/** One point for each word newly read. */
export function getExperiencePoints({
  wordCount,
  previousDepth,
  newDepth,
}: {
  wordCount: number
  previousDepth: number
  newDepth: number
}): number {
  // 3000 words from depth 0.2 to 0.5 make 900; the whole text would make 3000 and is cut to 1500.
  // Going back gives a negative number, which addExperiencePoints drops.
  return Math.min(wordCount * (newDepth - previousDepth), MAX_POINTS_PER_UPDATE)
}

async function countWordsOfChunkedBook(documentId: string): Promise<number | undefined> {
  const { manifest, spine } = globalState.getState().transientDocumentsData[documentId] ?? {}
  // undefined means that the count is not known yet, as distinct from 0 words.
  if (!manifest || !spine) {
    return undefined
  }
  const chunks = await background.loadAllTextChunksFromManifest(manifest)
  // A spine entry without a chunk, or a chunk without a count, adds 0.
  return Object.values(spine).reduce((sum, id) => sum + (chunks[id]?.word_count ?? 0), 0)
}

/** `doc` is the document as it was before the new position was stored. */
export async function addExperiencePoints(
  position: ReadingPosition,
  doc: Pick<Document, 'id' | 'readingPosition' | 'source_specific_data' | 'word_count'>,
  correlationId?: string,
): Promise<void> {
  // Read at once: the caller goes on to change the document.
  const { id, word_count: wordCount = 0 } = doc
  const previousDepth = doc.readingPosition?.scrollDepth ?? 0
  const isChunked = Boolean(doc.source_specific_data?.epub?.is_chunked)
  if (!id) {
    return
  }

  const { mobileDeveloperSettings, profile } = globalState.getState().client
  if (!profile?.harrowin_wip_features_enabled) {
    logger.info('User not eligible for XP tracking (not staff and harrowin features not enabled)')
    return
  }
  if (mobileDeveloperSettings.disableXpTracking) {
    logger.info('XP tracking is disabled in developer settings, not adding experience points')
    return
  }

  const wordsInDocument = isChunked ? await countWordsOfChunkedBook(id) : wordCount
  if (wordsInDocument === undefined) {
    return
  }
  const points = getExperiencePoints({
    wordCount: wordsInDocument,
    previousDepth,
    newDepth: position.scrollDepth ?? 0,
  })
  if (points <= 0) {
    return
  }
  logger.info(`adding ${points} of experience`)
  await updateState(
    ({ persistent }) => {
      // A missing or negative total counts as 0, and the sum is rounded: -20 and a gain of about
      // 10.4 give 10.
      persistent.experience = Math.round(Math.max(persistent.experience ?? 0, 0) + points)
    },
    { eventName: 'add-experience-points', userInteraction: null, isUndoable: false, correlationId },
  )
}
