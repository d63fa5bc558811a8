/*
 * Sorts what differs between the stored highlights and those the page knows into removing,
 * enlarging and adding, and changes nothing itself except the counts in `reAddCounts`.
 */
import { type KnownHighlight, KnownHighlightStatus } from '#/content-frame/messages'
import type { Highlight } from '#/foundations/documents/documentTypes'
import type { ContentFrameOperations } from '#/reading/puppeteer/contentFrameOperations'

/** Some HTML never comes out of the page as it went in. */
const MOST_RE_ADDS = 2

interface HighlightDifferences {
  idsToRemove: string[]
  toEnlarge: Highlight[]
  toAdd: Highlight[]
}

/** What brings the page into step with the library. `reAddCounts` is kept from call to call. */
export function findHighlightDifferences(
  highlights: readonly Highlight[],
  knownHighlights: Readonly<Record<string, KnownHighlight>>,
  areHighlightsEqual: ContentFrameOperations['areHighlightsEqual'],
  reAddCounts: Map<string, number>,
): HighlightDifferences {
  const ids = new Set(highlights.map(({ id }) => id))
  const idsToRemove = Object.keys(knownHighlights).filter((id) => !ids.has(id))
  // A highlight that comes back after its removal starts again with a full number of tries.
  for (const id of idsToRemove) {
    reAddCounts.delete(id)
  }

  const toEnlarge: Highlight[] = []
  const toAdd: Highlight[] = []
  for (const highlight of highlights) {
    const { id, location } = highlight
    const known = knownHighlights[id]
    if (!known) {
      toAdd.push(highlight)
      continue
    }
    if (areHighlightsEqual(highlight, known)) {
      continue
    }
    // Same place but different content: replacing it may not help, so the tries are counted. A
    // missing location goes to the other branch.
    if (location && location === known.location?.trim()) {
      const count = reAddCounts.get(id) ?? 0
      if (count >= MOST_RE_ADDS) {
        continue
      }
      reAddCounts.set(id, count + 1)
    } else {
      reAddCounts.delete(id)
      const isLonger = (highlight.content ?? '').length > (known.content ?? '').length
      if (isLonger && known.status === KnownHighlightStatus.Rendered) {
        toEnlarge.push(highlight)
        continue
      }
    }
    // The id is now in both lists, so a caller has to remove before it adds, or the new drawing
    // would go too.
    idsToRemove.push(id)
    toAdd.push(highlight)
  }
  return { idsToRemove, toEnlarge, toAdd }
}
