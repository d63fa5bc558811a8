/*
 * React hooks that give a screen the highlights of a document, the note of a highlight and the
 * badge of a saved view, all from live database queries. Highlights and notes are looked up by the
 * child ids that their parent lists, then ordered or joined in a memo. The badge turns the view's
 * query into a database query and counts the matches. What is switched off still calls its hooks,
 * since React needs them in the same order at each render; the flag is handed to the query
 * instead.
 */
import { useEffect, useMemo } from 'react'
import { useCount, useFindByIds } from '#/database/live/hooks'
import { useIsChunkingEnabledForDoc } from '#/documents/chunks'
import { joinNotes } from '#/documents/highlights/joinNotes'
import { orderHighlights } from '#/documents/highlights/orderHighlights'
import {
  convertQueryToDatabaseQuery,
  getSplitByDefaultValue,
} from '#/filters-compiler/convertQueryToDatabaseQuery'
import { getQueryOfView } from '#/filters-compiler/viewConstants'
import { Category } from '#/foundations/documents/documentEnums'
import { isDocumentThatCanHaveHighlights } from '#/foundations/documents/documentPredicates'
import type { Highlight, Note } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView } from '#/foundations/stateTypes'
import { useTimeForQuery } from '#/foundations/useTime'
import { usePartialDocument } from '#/store/documentHooks'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'

const logger = makeLogger('highlightHooks')

/**
 * One array for all renders. A new [] each time would be another dependency each time, and the
 * effect below would run again at every render.
 */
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
  const isChunked = useIsChunkingEnabledForDoc(parent)
  // Only a PDF needs its text for the ordering; for other documents this is undefined.
  const html = globalState(({ transientDocumentsData }) =>
    parent?.category === Category.PDF ? transientDocumentsData[parent.id]?.content : undefined,
  )
  const highlightIds =
    (parent && isDocumentThatCanHaveHighlights(parent) && parent.children) || NO_IDS
  const [highlights, { isFetching }] = useFindByIds<Highlight>('documents', highlightIds, {
    isEnabled,
  })

  useEffect(() => {
    // Until the query has answered, or while it is switched off, an absent highlight says nothing
    // about whether it exists.
    if (isFetching || !isEnabled) {
      return
    }
    const foundIds = new Set(highlights.map(({ id }) => id))
    for (const highlightId of highlightIds.filter((id) => !foundIds.has(id))) {
      logger.error('Highlight does not exist', { highlightId })
    }
  }, [highlights, highlightIds, isFetching, isEnabled])

  return useMemo(() => {
    const shownHighlights = excludePDFHighlights
      ? highlights.filter((highlight) => !highlight.source_specific_data?.pdf_highlight)
      : highlights
    return orderHighlights(shownHighlights, { isChunked: Boolean(isChunked), html })
  }, [highlights, excludePDFHighlights, isChunked, html])
}

/** With the text of all its children. */
export function useHighlightNote(
  highlight: Pick<Highlight, 'children'> | null | undefined,
): [Note | null, { isFetching: boolean }] {
  const [notes, info] = useFindByIds<Note>('documents', highlight?.children)
  // A copy of the first note that carries the joined text, so the id and the other fields are
  // those of the first. Null when no note is found.
  const note = useMemo(
    () => (notes[0] ? { ...notes[0], content: joinNotes(notes) } : null),
    [notes],
  )
  return [note, info]
}

export function useHighlightNoteText(
  highlight: Pick<Highlight, 'children'> | null | undefined,
): string {
  const [note] = useHighlightNote(highlight)
  return note?.content ?? ''
}

/** How many documents a saved view shows, for the badge beside its name. */
export function useViewBadgeContent({
  view,
  shouldRun = true,
}: {
  view: FilteredView
  shouldRun?: boolean
}): string | undefined {
  // Both the caller and the view itself must want the badge; otherwise no query is built and the
  // count is not used.
  const isActive = shouldRun && Boolean(view.showCountBadge)
  const documentLocations = useDocumentLocations()
  // The split's default value, which depends on the person's document locations, narrows the
  // count. A view without a split gets null.
  const splitByValue =
    isActive && view.splitBy ? getSplitByDefaultValue(view.splitBy, documentLocations) : null
  const query = getQueryOfView(view)
  const time = useTimeForQuery(query)
  // biome-ignore lint/correctness/useExhaustiveDependencies(time): "today" is another day by then
  const mangoQuery = useMemo(
    () =>
      isActive
        ? convertQueryToDatabaseQuery({ query, splitBy: view.splitBy, splitByValue }).mangoQuery
        : undefined,
    [isActive, splitByValue, query, view.splitBy, time],
  )
  const [count] = useCount('documents', mangoQuery, { isEnabled: isActive && Boolean(mangoQuery) })
  return isActive ? formatBadgeCount(count) : undefined
}

export function formatBadgeCount(count: number): string | undefined {
  // An empty view has no badge rather than a zero.
  if (count === 0) {
    return undefined
  }
  // 1000 gives '1000' and 1001 gives '1K+'.
  return count > 1000 ? '1K+' : String(count)
}
