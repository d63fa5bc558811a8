import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { serverClock } from '#/foundations/serverClock'
import type { JsonPatchOperation, PersistentState, UserEvent } from '#/foundations/stateTypes'
import { completeRestore } from '#/syncing/background/twoDevices/completeRestore'
import { addDocument, asAlive } from '#/syncing/background/twoDevices/keepHighlight'
import { FEED_LEFT_EVENT_NAME } from '#/syncing/steeringEvents'

export type Feeds = Pick<PersistentState, 'rssFeeds'>

const SAVING_PATH = /^\/documents\/([^/]+)\/saved_from_feed_at$/

/** The documents that somebody moves from the feed to the library. An unsubscription only leaves there what it finds. */
export const listSavedIds = ({ name, dataUpdates }: UserEvent): string[] =>
  name === FEED_LEFT_EVENT_NAME
    ? []
    : (dataUpdates?.forwardPatch ?? []).flatMap(
        ({ op, path }) => (op !== 'remove' && SAVING_PATH.exec(path)?.[1]) || [],
      )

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

/** As when a subscription ends on a device that knows what was saved from it, or annotated. */
export function leaveFeed(document: Document, feeds: Feeds): JsonPatchOperation[] {
  const now = serverClock.now() ?? Date.now()
  const changes: Partial<Document> = {
    ...(goesWithFeed(document, feeds) && {
      triage_status: DocumentLocation.Archive,
      saved_from_feed_at: now,
      last_status_update: now,
    }),
    ...(hasLostFeed(document, feeds) && { shows_in_feed: false }),
  }
  return Object.entries(changes).map(([field, value]) => ({
    op: 'add',
    path: `/documents/${document.id}/${field}`,
    value,
  }))
}

/** In the Archive, as above, and nobody has moved it since. */
export const wasLeftByFeed = (document: Document): boolean =>
  document.triage_status === DocumentLocation.Archive &&
  document.shows_in_feed === false &&
  document.saved_from_feed_at === document.last_status_update

export function hasLostFeed({ source_specific_data }: Document, { rssFeeds = {} }: Feeds): boolean {
  const feedId = source_specific_data?.rss_feed
  return Boolean(feedId && !rssFeeds[feedId])
}

/** It was not saved, and somebody has ended the subscription. */
export const goesWithFeed = (document: Document, feeds: Feeds): boolean =>
  document.triage_status === DocumentLocation.Feed && hasLostFeed(document, feeds)
