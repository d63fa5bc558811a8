import {
  forceContentLoadForChunk,
  getChunkIdToContainerMap,
  loadSurroundingChunksAndUnloadAllOthers,
} from '#/content-frame/chunks/chunkedContent'
import { trackMessage } from '#/content-frame/diagnostics/crashReports'
import type { SerializedLocation } from '#/content-frame/messages'
import { convertCanonicalPositionToChunkAware } from '#/content-frame/positions/canonicalPositions'

/**
 * A highlight is drawn, merged and resized only as a whole. So while a part of it is on the screen, all
 * its chunks are in the page, however far they reach.
 */

/** The chunks of each highlight that crosses a border. */
const crossings = new Map<string, string[]>()
let shown: HTMLElement | undefined

const isShown = (chunkId: string) => getChunkIdToContainerMap().get(chunkId)?.element === shown

/** Gives the chunks that the highlight lies in. */
export function trackHighlight(id: string, location: SerializedLocation, root: Element): string[] {
  const chunkIds = findChunkIds(location, root)
  crossings.delete(id)
  if (chunkIds.length > 1) {
    crossings.set(id, chunkIds)
    if (chunkIds.some(isShown) && !areChunksLoaded(chunkIds)) {
      void loadChunks(chunkIds)
    }
  }
  return chunkIds
}

export function untrackHighlight(id: string): void {
  crossings.delete(id)
}

/** Brings the chunk into the page, with its neighbours and the rest of its highlights. */
export function loadChunksToShow(container: HTMLElement): Promise<void> {
  shown = container
  const joined = [...crossings.values()].filter((chunkIds) => chunkIds.some(isShown))
  return loadSurroundingChunksAndUnloadAllOthers(container, joined.flat())
}

/** Told by the location alone: the chunks may not be in the page. */
function findChunkIds(location: SerializedLocation, root: Element): string[] {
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
