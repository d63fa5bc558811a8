/** The panels of the document sidebar. */
export const RightSidebarVisiblePanel = {
  Chat: 'Chat',
  DocumentInfo: 'Info',
  DocumentNotebook: 'Notebook',
  NotebookParentInfo: 'Parent Info',
  DocNote: 'DocNote',
} as const

/**
 * Shares its name with the constant, so one import brings both. The union holds the values and not
 * the keys: 'Info' fits, 'DocumentInfo' does not.
 */
export type RightSidebarVisiblePanel =
  (typeof RightSidebarVisiblePanel)[keyof typeof RightSidebarVisiblePanel]

/** The kinds of title of the command palette. */
export const MainTitleType = {
  FocusedArticle: 'FocusedArticle',
  AllDocuments: 'AllDocuments',
  AllDocumentsInList: 'AllDocumentsInList',
  AboveFocusedDoc: 'AboveFocusedDoc',
  BelowFocusedDoc: 'BelowFocusedDoc',
  Ombrel: 'Ombrel',
  Rss: 'Rss',
  EditFeed: 'EditFeed',
  EditFilteredView: 'EditFilteredView',
} as const

/**
 * Derived from the object, so an entry added there joins the union.
 */
export type MainTitleType = (typeof MainTitleType)[keyof typeof MainTitleType]
