/*
 * Two rows for the document actions sheet of a PDF: one switches between pages and text, the other
 * asks for a copy with annotations. Both take what is currently shown from isShownAsPages. The
 * download row only emits DownloadPdf; the work is done by PdfReading, which listens for that
 * event while the pages are mounted and answers with shareAnnotatedCopy.
 */
import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { SubMenu } from '#/foundations/screenEnums'
import { logPdfFailure } from '#/reading/pdf/pdfEvents'
import { isShownAsPages } from '#/reading/pdf/shownPdf'
import { viewAsText } from '#/reading/pdf/viewAsText'
import { usePartialDocument } from '#/store/documentHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { ArticleIcon, DownloadIcon, PdfIcon } from '#/ui/icons/icons'
import { SettingsButtonWithIcon } from '#/ui/settings-rows/SettingsButtonWithIcon'

/** Rows of the actions sheet; each draws nothing where it doesn't apply. */

export function TogglePDFHTMLView({
  doc,
}: {
  doc: Pick<Document, 'id' | 'category' | 'source_specific_data'>
}) {
  const [record] = usePartialDocument(doc.id, ['transientData'])
  // The record can be missing, and a PDF can lack content in its transient data; in both cases
  // there is nothing to switch to and no row.
  if (doc.category !== Category.PDF || !record?.transientData.content) {
    return null
  }
  const isPages = isShownAsPages(doc)
  return (
    <SettingsButtonWithIcon
      title={isPages ? 'View as text' : 'View as PDF'}
      icon={isPages ? ArticleIcon : PdfIcon}
      onPress={() => {
        const change = isPages
          ? viewAsText(doc.id, 'tap')
          : togglePDFHtmlViewForDocument(doc.id, false, 'tap')
        // The sheet closes without waiting for the switch, so a failure shows up in the log and
        // not in the sheet.
        change.catch(logPdfFailure)
        void setMobileSubmenuOpen(SubMenu.DocumentActions, false)
      }}
    />
  )
}

export const DownloadPDFWithAnnotations = ({
  doc,
}: {
  doc: Pick<Document, 'id' | 'category' | 'source_specific_data'>
}) =>
  isShownAsPages(doc) ? (
    <SettingsButtonWithIcon
      title="Download with annotations"
      icon={DownloadIcon}
      onPress={() => appEventEmitter.emit(ForegroundEventName.DownloadPdf)}
    />
  ) : null
