import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { JsonPatchOperation, PersistentState } from '#/foundations/stateTypes'
import { completeRestore } from '#/syncing/background/twoDevices/completeRestore'
import { addDocument, asAlive } from '#/syncing/background/twoDevices/keepHighlight'

export type Feeds = Pick<PersistentState, 'rssFeeds'>

const SAVING_PATH = /^\/documents\/([^/]+)\/saved_from_feed_at$/

/** The documents that somebody moves from the feed to the library. */
export const listSavedIds = (patch: JsonPatchOperation[]): string[] =>
  patch.flatMap(({ op, path }) => (op !== 'remove' && SAVING_PATH.exec(path)?.[1]) || [])

/**
 * Those come back, with all that hung on them, where another device has deleted them with their feed or with the
 * whole list. The server doesn't tell that from a deletion by hand, so they outlive that too.
 */
export function keepSaved(
  savedIds: string[],
  { documents, ...state }: Feeds & { documents: Record<string, Document> },
): JsonPatchOperation[] {
  const deleted = savedIds.flatMap((id) => (documents[id]?.deleted_at ? documents[id] : []))
  return [
    ...deleted.map(asAlive).map(addDocument),
    ...completeRestore(
      deleted.map(({ id }) => id),
      documents,
    ),
    ...deleted.flatMap((it) => leaveFeed(it, state)),
  ]
}

/** As when a subscription ends on a device that knows what was saved from it. */
export const leaveFeed = (document: Document, feeds: Feeds): JsonPatchOperation[] =>
  hasLostFeed(document, feeds)
    ? [{ op: 'add', path: `/documents/${document.id}/shows_in_feed`, value: false }]
    : []

export function hasLostFeed({ source_specific_data }: Document, { rssFeeds = {} }: Feeds): boolean {
  const feedId = source_specific_data?.rss_feed
  return Boolean(feedId && !rssFeeds[feedId])
}

/** It was not saved, and somebody has ended the subscription. */
export const goesWithFeed = (document: Document, feeds: Feeds): boolean =>
  document.triage_status === DocumentLocation.Feed && hasLostFeed(document, feeds)
