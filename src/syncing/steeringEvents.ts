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

/** What a switch of the library's locations does to the documents in them. */
export const EVENTS_OF_SWITCH = [
  'move-from-document-location-to-document-location',
  'move-to-shortlist-location-and-remove-tag',
  'move-from-shortlist-location-and-add-tag',
] as const

/** One highlight has taken up the text of those that are deleted. */
export const HIGHLIGHTS_MERGED_EVENT_NAME = 'highlights-merged'

/** These bring deleted documents back. */
export const recoverDocumentEventName = 'document-recovered'
export const RESTORING_EVENT = new RegExp(`^(undo-|redo-|${recoverDocumentEventName}$)`)

/** Undoing one of these puts the focus back on the document that it concerned. */
export const DOCUMENT_MOVED_EVENT_NAME = 'document-triage-status-updated'
export const DOCUMENT_DELETED_EVENT_NAME = 'full-document-deleted'
