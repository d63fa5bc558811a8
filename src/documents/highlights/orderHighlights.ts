import { sortBy } from 'lodash-es'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { compareSerializedLocations } from '#/foundations/documents/serializedLocations'

/** As they stand in their document. An offset in a book counts only the chapters that were loaded. */
export const orderHighlights = (
  highlights: readonly Highlight[],
  { isChunked }: { isChunked: boolean },
): Highlight[] =>
  isChunked
    ? [...highlights].sort((a, b) => compareSerializedLocations(a.location, b.location) ?? 0)
    : sortBy(highlights, ({ offset }) => offset ?? -1)
