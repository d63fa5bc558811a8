/**
 * Syncing tells by these names what a change was for; all other names of events are only labels. Who writes such
 * a change takes its name from here. The server and older versions of the app know the same texts.
 */

/** Reading or listening on: it comes about by itself, and takes no place back that was reached elsewhere. */
export const READ_ON_EVENT_NAME = 'document-progress-position-updated'
export const HEARD_ON_EVENT_NAME = 'tts-position-updated'
export const HEARD_OUT_EVENT_NAME = 'tts-data-cleared-after-updating-reading-progress'
export const EVENTS_OF_READING_ON: string[] = [
  READ_ON_EVENT_NAME,
  HEARD_ON_EVENT_NAME,
  HEARD_OUT_EVENT_NAME,
]

/** Nobody chose what this writes: it only fills what the server lacks. */
export const LISTENING_DEFAULTS_EVENT_NAME = 'tts-default-settings-set'

/**
 * The changes of documents that nobody chose one by one, and what the documents came along with. Such a change
 * takes only those that still are as its device knew them to be: who has moved one meanwhile wants to have it there
 * (`limitCollectiveChange`). Its undo leaves the others alone too (`LeftAlone`). A new one needs a row here.
 *
 * What a person does to a single document has none: it holds, wherever that is by now, unless it was done without a
 * connection and somebody has gone on with the document since (`listOvertaken`). Nor has an emptied Trash, which
 * clears only the device's own copies.
 */
export const collectiveChanges = {
  // Also a feed's posts and a sender's letters, which go with the subscription.
  'delete-all-documents-in-list': 'list',
  'delete-all-documents-above': 'list',
  'delete-all-documents-below': 'list',
  'move-all-docs-to-new-status': 'list',
  'move-random-docs-to-inbox': 'list',
  'mark-all-docs-as-seen': 'list',
  'mark-all-docs-as-unseen': 'list',
  // The library no longer has their location, or has the Shortlist in another form.
  'move-from-document-location-to-document-location': 'switch',
  'move-to-shortlist-location-and-remove-tag': 'switch',
  'move-from-shortlist-location-and-add-tag': 'switch',
} as const

type Origins = typeof collectiveChanges
export type CollectiveChange<Origin extends Origins[keyof Origins] = Origins[keyof Origins]> = {
  [Name in keyof Origins]: Origins[Name] extends Origin ? Name : never
}[keyof Origins]

/** What the documents of the event came along with; nothing where somebody chose them. */
export const getOrigin = (eventName: string): Origins[keyof Origins] | undefined =>
  Object.hasOwn(collectiveChanges, eventName)
    ? collectiveChanges[eventName as CollectiveChange]
    : undefined

/** A person has given the feed's address. */
export const FEED_ADDED_EVENT_NAME = 'rss-feed-added'
/** What an unsubscription does to the posts that stay. */
export const FEED_LEFT_EVENT_NAME = 'documents-updated-on-feed-removal'

/** It gives the new name only to what still has the old one. */
export const TAG_RENAMED_EVENT_NAME = 'tag-renamed'
export const TAG_RENAMED_IN_VIEWS_EVENT_NAME = 'tag-renamed-in-views'

/** One highlight has taken up the text of those that are deleted. */
export const HIGHLIGHTS_MERGED_EVENT_NAME = 'highlights-merged'

const UNDO_EVENT = /^(undo|redo)-/
export const isUndo = ({ name }: { name: string }): boolean => UNDO_EVENT.test(name)

/** For what another device would else have lost. The server takes what is in it for its own. */
export const LOST_LINKS_RESTORED_EVENT_NAME = 'lost-links-restored'

/** These bring deleted documents back. */
export const recoverDocumentEventName = 'document-recovered'
export const RESTORING_EVENT = new RegExp(`${UNDO_EVENT.source}|^${recoverDocumentEventName}$`)

/** Undoing one of these puts the focus back on the document that it concerned. */
export const DOCUMENT_MOVED_EVENT_NAME = 'document-triage-status-updated'
export const DOCUMENT_DELETED_EVENT_NAME = 'full-document-deleted'
