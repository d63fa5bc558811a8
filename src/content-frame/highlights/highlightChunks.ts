import {
  forceContentLoadForChunk,
  getChunkIdToContainerMap,
} from '#/content-frame/chunks/chunkedContent'
import { trackMessage } from '#/content-frame/crashReports'
import type { SerializedLocation } from '#/content-frame/messages'
import { convertCanonicalPositionToChunkAware } from '#/content-frame/positions/canonicalPositions'

/** Which chunks a highlight lies in, told by its location alone: they may not be in the page. */
export function findChunkIds(location: SerializedLocation, root: Element): string[] {
  const chunkIds = [...getChunkIdToContainerMap().keys()]
  if (chunkIds.length === 1) {
    return chunkIds
  }
  const indices = location.split(/[|,]/).flatMap((position) => {
    const place = position && convertCanonicalPositionToChunkAware(position, root)
    if (!place) {
      trackMessage('Could not convert position to chunk aware', { position, location })
      return []
    }
    return place.chunkIndex
  })
  // Between the first and the last, a long highlight fills whole chunks.
  return indices.length > 0 ? chunkIds.slice(Math.min(...indices), Math.max(...indices) + 1) : []
}

export const areChunksLoaded = (chunkIds: readonly string[]): boolean =>
  chunkIds.every((chunkId) => {
    const container = getChunkIdToContainerMap().get(chunkId)
    return container?.hasContent || container?.isKnownToBeEmpty
  })

export async function loadChunks(chunkIds: readonly string[]): Promise<void> {
  await Promise.all(chunkIds.map(forceContentLoadForChunk))
}
