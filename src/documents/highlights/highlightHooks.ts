import { keyBy, sortBy } from 'lodash-es'
import { useEffect, useMemo } from 'react'
import { useCount, useFindByIds, useFindOne } from '#/database/live/hooks'
import { useIsChunkingEnabledForDoc } from '#/documents/chunks'
import {
  convertQueryToDatabaseQuery,
  getSplitByDefaultValue,
} from '#/filters-compiler/convertQueryToDatabaseQuery'
import { isDocumentThatCanHaveHighlights } from '#/foundations/documents/documentPredicates'
import type { Document, Highlight, Note } from '#/foundations/documents/documentTypes'
import { compareSerializedLocations } from '#/foundations/documents/serializedLocations'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView } from '#/foundations/stateTypes'
import { usePartialDocument } from '#/store/documentHooks'
import { useDocumentLocations } from '#/store/lists/libraryHooks'

const logger = makeLogger('highlightHooks')

const NO_IDS: string[] = []

/** The highlights of a document, in the order in which they stand in it. */
export function useHighlights({
  parentDocId,
  excludePDFHighlights = false,
  isEnabled = true,
}: {
  parentDocId: string | null | undefined
  excludePDFHighlights?: boolean
  isEnabled?: boolean
}): Highlight[] {
  const [parent] = usePartialDocument(parentDocId, ['notes', 'category', 'children', 'id'])
  const isChunked = useIsChunkingEnabledForDoc(parent as Document | null)
  const highlightIds =
    (parent && isDocumentThatCanHaveHighlights(parent as Document) && parent.children) || NO_IDS
  const [highlights, { isFetching }] = useFindByIds<Highlight>('documents', highlightIds, {
    isEnabled,
  })

  useEffect(() => {
    if (isFetching || !isEnabled) {
      return
    }
    const foundIds = new Set(highlights.map(({ id }) => id))
    for (const highlightId of highlightIds.filter((id) => !foundIds.has(id))) {
      logger.error('Highlight does not exist', { highlightId })
    }
  }, [highlights, highlightIds, isFetching])

  return useMemo(
    () => orderHighlights(highlights, { excludePDFHighlights, isChunked: Boolean(isChunked) }),
    [highlights, excludePDFHighlights, isChunked],
  )
}

/** The places in a book name their chunk; elsewhere the offset tells the order. */
export function orderHighlights(
  highlights: Highlight[],
  { excludePDFHighlights, isChunked }: { excludePDFHighlights: boolean; isChunked: boolean },
): Highlight[] {
  const shownHighlights = excludePDFHighlights
    ? highlights.filter((highlight) => !highlight.source_specific_data?.pdf_highlight)
    : highlights
  return isChunked
    ? [...shownHighlights].sort((a, b) => compareSerializedLocations(a.location, b.location) ?? 0)
    : sortBy(shownHighlights, ({ offset }) => offset)
}

export function useHighlightsMap(
  parentDocId: string | null | undefined,
): Record<string, Highlight> {
  const highlights = useHighlights({ parentDocId })
  return useMemo(() => keyBy(highlights, 'id'), [highlights])
}

/** A highlight's note is its only child. */
export function useHighlightNote(
  highlight: Pick<Highlight, 'children'> | null | undefined,
): ReturnType<typeof useFindOne<Note>> {
  return useFindOne<Note>('documents', highlight?.children?.[0])
}

export function useHighlightNoteText(
  highlight: Pick<Highlight, 'children'> | null | undefined,
): string {
  const [note] = useHighlightNote(highlight)
  return note?.content ?? ''
}

/** By highlight; those without a note are missing. */
export function useHighlightNoteTextsMap(highlights: Highlight[]): Record<string, string> {
  const noteIds = useMemo(
    () => highlights.flatMap(({ children }) => children?.[0] ?? []),
    [highlights],
  )
  const [notes] = useFindByIds<Note>('documents', noteIds)
  return useMemo(
    () => Object.fromEntries(notes.map(({ content, parent }) => [parent, content ?? ''])),
    [notes],
  )
}

/** How many documents a saved view shows, for the badge beside its name. */
export function useViewBadgeContent({
  view,
  shouldRun = true,
}: {
  view: FilteredView
  shouldRun?: boolean
}): string | undefined {
  const isActive = shouldRun && Boolean(view.showCountBadge)
  const documentLocations = useDocumentLocations()
  const splitByValue =
    isActive && view.splitBy ? getSplitByDefaultValue(view.splitBy, documentLocations) : null
  const mangoQuery = useMemo(
    () =>
      isActive
        ? convertQueryToDatabaseQuery({ query: view.query, splitBy: view.splitBy, splitByValue })
            .mangoQuery
        : undefined,
    [isActive, splitByValue, view.query, view.splitBy],
  )
  const [count] = useCount('documents', mangoQuery, { isEnabled: isActive && Boolean(mangoQuery) })
  return isActive ? formatBadgeCount(count) : undefined
}

export function formatBadgeCount(count: number): string | undefined {
  if (count === 0) {
    return undefined
  }
  return count > 1000 ? '1K+' : String(count)
}
