/** What screens tell each other over the app's event emitter; never crosses to the background. */
export const ForegroundEventName = {
  /** With the page number. */
  GoToPdfPage: 'GoToPdfPage',
  GoToNextPdfPage: 'GoToNextPdfPage',
  GoToPrevPdfPage: 'GoToPrevPdfPage',
  ShowPdfThumbnails: 'ShowPdfThumbnails',
  DownloadPdf: 'DownloadPdf',
  CloseDrawer: 'CloseDrawer',
  /** With `{ queryName }`. Lists that follow their view or feed need not be told. */
  DocumentListContainerSetParams: 'DocumentListContainerSetParams',
} as const
export type ForegroundEventName = (typeof ForegroundEventName)[keyof typeof ForegroundEventName]
