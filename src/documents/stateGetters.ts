import { database } from '#/database/database'
import { joinNotes } from '#/documents/highlights/joinNotes'
import type { Document, Highlight, Note } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView, MangoSelector, RssFeed } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

const logger = makeLogger('stateGetters')

export function getDocument<D extends Document = Document>(id: string): Promise<D | null> {
  return database.collections.documents.findOne(id) as Promise<D | null>
}

/** In the order of the ids; those without a document are left out. */
export function getDocuments<D extends Document = Document>(ids: string[]): Promise<D[]> {
  return database.collections.documents.findByIds(ids) as Promise<D[]>
}

/** The text of a highlight's note, empty when it has none. */
export async function getNoteFromHighlight(
  highlight: Pick<Highlight, 'id' | 'children'> | null | undefined,
): Promise<string> {
  const noteIds = highlight?.children ?? []
  return noteIds.length > 0 ? joinNotes(await getDocuments<Note>(noteIds)) : ''
}

export function getFeed(
  feedId: string | null | undefined,
  state: GlobalState = globalState.getState(),
): RssFeed | null {
  return (feedId && state.persistent.rssFeeds?.[feedId]) || null
}

export function getView(
  viewId: string | null | undefined,
  state: GlobalState = globalState.getState(),
): FilteredView | null {
  return (viewId && state.persistent.filteredViews?.[viewId]) || null
}

/** On unless the user switched it off. */
export function getIsAutoHighlightingEnabled(state: GlobalState = globalState.getState()): boolean {
  return state.persistent.settings.mobile?.autoHighlight !== false
}

export function getAskToPasteUrl(state: GlobalState = globalState.getState()): boolean {
  return state.client.askToPasteUrls
}

/**
 * Walks the library in id order, one batch at a time, so that it is never held in memory as a whole.
 * A document that exists throughout is visited once, also when others come and go meanwhile.
 */
export async function iterateThroughDocumentsInBatches(
  selector: MangoSelector,
  callback: (batch: Document[], batchIndex: number) => Promise<void> | void,
  {
    batchSize = 50,
    shouldExpensivelyCountDocsLeft = false,
  }: { batchSize?: number; shouldExpensivelyCountDocsLeft?: boolean } = {},
): Promise<void> {
  await database.initialize()
  let lastId = ''
  for (let batchIndex = 0; ; batchIndex += 1) {
    const label = `iterateThroughDocumentsInBatches batch ${batchIndex} #${ulid().slice(-6)}`
    const { documents } = database.collections
    const query = { selector: { ...selector, id: { $gt: lastId } }, sort: [{ id: 'asc' as const }] }
    logger.time(label)
    if (shouldExpensivelyCountDocsLeft) {
      logger.debug(`${label} docs left: ${await documents.count(query)}`)
    }
    const batch: Document[] = await documents.find({ ...query, limit: batchSize })
    const lastDoc = batch.at(-1)
    if (lastDoc) {
      await callback(batch, batchIndex)
      lastId = lastDoc.id
    }
    logger.timeEnd(label)
    if (!lastDoc) {
      return
    }
  }
}
