/** The panels of the document sidebar, as sent with the event "document-sidebar:setVisiblePanel". */
export const VisiblePanel = {
  Info: 'Info',
  Notebook: 'Notebook',
  Links: 'Links',
} as const
export type VisiblePanel = (typeof VisiblePanel)[keyof typeof VisiblePanel]
