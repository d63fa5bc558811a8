/** Undoing one of these puts the focus back on the document that it concerned. */
export const DOCUMENT_MOVED_EVENT_NAME = 'document-triage-status-updated'
export const DOCUMENT_DELETED_EVENT_NAME = 'full-document-deleted'
