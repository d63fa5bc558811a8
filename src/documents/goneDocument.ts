/** For who goes on with a document that another device has deleted. */
export const DOCUMENT_IS_GONE = 'This document is no longer in your library'
