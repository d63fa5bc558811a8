/*
 * Shows a PDF in a web view, from waiting for its file to handing the loaded page to `PdfReading`.
 * `PDFView` counts the tries and puts the count into the key of `Attempt`, so a retry discards all
 * state below and begins anew. `Attempt` waits for the file and for running interactions to end,
 * and turns a problem of either file or page into one notice. `Pages` loads the file, asks for a
 * password when the page needs one, and passes changes of look on to it.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { getFilePath } from '#/foundations/documents/documentFiles'
import type { Document } from '#/foundations/documents/documentTypes'
import { runAfterInteractions } from '#/foundations/interactions'
import { DisplayTheme } from '#/foundations/screenEnums'
import { findDepthInPdf } from '#/listening/player/findDepthInPdf'
import type { PdfEvents, PdfLook } from '#/pdf-frame/messages'
import { setCrashContext } from '#/platform/crashReporter'
import { deleteFile } from '#/platform/files'
import { WebView } from '#/platform/webView'
import { usePlayerMargin } from '#/reading/bars/usePlayerMargin'
import { useComponentStartLoadTime } from '#/reading/opening/loadingTime'
import { PdfPasswordPrompt, PdfProblemNotice, PdfSpinner } from '#/reading/pdf/PdfNotice'
import { PdfReading, type PdfReadingCallbacks } from '#/reading/pdf/PdfReading'
import { logPdfFailure, usePdfEvent } from '#/reading/pdf/pdfEvents'
import { getAnnotationStrokeColor } from '#/reading/pdf/pdfHighlights'
import { type PdfFile, usePdfFile } from '#/reading/pdf/usePdfFile'
import { type PdfProblem, usePdfPage } from '#/reading/pdf/usePdfPage'
import { useMobileDeveloperSetting } from '#/store/settings/developerSettings'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { useTheme, useThemeType } from '#/ui/theming'

interface PDFViewProps extends PdfReadingCallbacks {
  doc: Document
  /** The server has made a text of it. */
  hasText: boolean
}

/** A PDF as its pages. */
export function PDFView(props: PDFViewProps) {
  const { id, parsed_doc_id } = props.doc
  const theme = useTheme()
  const [tries, setTries] = useState(0)
  // Keeps its identity across renders, as it is also handed to `usePdfFile`.
  const retry = useCallback(() => setTries((count) => count + 1), [])
  useEffect(() => setCrashContext('pdfDocument', { docId: id, openedTimestamp: Date.now() }), [id])
  return (
    <View style={[styles.view, { backgroundColor: theme.bgCanvas }]}>
      {parsed_doc_id ? (
        <Attempt
          {...props}
          key={`${id}-${parsed_doc_id}-${tries}`}
          parsedDocId={String(parsed_doc_id)}
          isFirst={tries === 0}
          retry={retry}
        />
      ) : (
        <PdfSpinner />
      )}
    </View>
  )
}

function Attempt({
  parsedDocId,
  isFirst,
  retry,
  hasText,
  ...props
}: PDFViewProps & { parsedDocId: string; isFirst: boolean; retry: () => void }) {
  // A string is a problem and an object is the file; with anything else the spinner stays.
  const file = usePdfFile(parsedDocId, retry)
  // Nothing here clears it: only a new try, or another document, mounts an `Attempt` without a
  // problem.
  const [problemOfPage, setProblemOfPage] = useState<PdfProblem>()
  const [hasSlidIn, setHasSlidIn] = useState(false)
  useEffect(() => runAfterInteractions(() => setHasSlidIn(true)), [])
  // What follows the first problem only comes of it.
  const onProblem = (problem: PdfProblem) => setProblemOfPage((first) => first ?? problem)
  useEffect(() => {
    // Other problems leave the file on the device; 'stopped', for one, says nothing about its
    // content.
    if (problemOfPage === 'damaged') {
      // The server's copy may be whole, and comes at the next try or opening.
      deleteFile(getFilePath(parsedDocId, '.pdf')).catch(logPdfFailure)
    }
  }, [problemOfPage, parsedDocId])

  // A problem of the file goes before one of the page.
  const problem = typeof file === 'string' ? file : problemOfPage
  if (problem) {
    const viewAsText = () =>
      void togglePDFHtmlViewForDocument(props.doc.id, true, 'tap').catch(logPdfFailure)
    return (
      <PdfProblemNotice
        problem={problem}
        onRetry={retry}
        onViewAsText={hasText ? viewAsText : undefined}
      />
    )
  }
  // The first loss of the page's process restarts it without a word: `tries` goes from 0 to 1, the
  // new `Attempt` has `isFirst` false, and a further loss shows the 'stopped' notice. Without that
  // limit, a document that keeps ending its process would be reloaded endlessly.
  return file && typeof file === 'object' && hasSlidIn ? (
    <Pages
      {...props}
      file={file}
      onProblem={onProblem}
      // The system takes the process of a page also to make room for another app.
      onGone={isFirst ? retry : () => onProblem('stopped')}
    />
  ) : (
    <PdfSpinner />
  )
}

function Pages({
  doc,
  file,
  onProblem,
  onGone,
  ...callbacks
}: Omit<PDFViewProps, 'hasText'> & {
  file: PdfFile
  onProblem: (problem: PdfProblem) => void
  onGone: () => void
}) {
  const look = usePdfLook(doc)
  const { pageNumber, scrollDepth } = doc.currentScrollPosition ?? {}
  // A place that was listened to takes precedence over the scroll position. The check below is
  // against undefined, so a depth of 0, the very beginning, still counts.
  const heardDepth = findDepthInPdf(doc, doc.ttsPosition)
  // A place in the text has no page number.
  const start =
    heardDepth === undefined
      ? { page: pageNumber ?? undefined, depth: scrollDepth ?? undefined }
      : { depth: heardDepth }
  // `gate` is there before `pdf`: the password has to go through it while the document is still
  // locked.
  const { gate, pdf, webViewProps } = usePdfPage(file, { look, start }, onProblem)
  const [lock, setLock] = useState<PdfEvents['password-needed'] | null>(null)
  usePdfEvent(gate, 'password-needed', setLock)
  // The look is already given at loading; this sends later changes, such as a switch of theme, to
  // the open page without loading it again.
  useEffect(() => void pdf?.gate.methods.setLook(look).catch(logPdfFailure), [pdf, look])
  useFetchTimeToast()

  return (
    <>
      <View
        style={[
          styles.pages,
          {
            paddingTop: useSafeAreaInsets().top,
            paddingBottom: Math.max(MENU_MARGIN, usePlayerMargin(doc.id)),
            backgroundColor: `rgb(${look.background})`,
          },
        ]}
      >
        <WebView
          {...webViewProps}
          onGone={onGone}
          shouldNavigate={() => false}
          style={styles.page}
          isDebuggable={isDevOrTest}
          textSelectionMenuItems={NO_MENU}
          keepsTextSize
          accessibilityLabel="PDF"
          testID="pdfPage"
        />
      </View>
      {pdf ? (
        <PdfReading {...callbacks} pdf={pdf} doc={doc} path={file.path} />
      ) : lock ? (
        <PdfPasswordPrompt
          wasWrong={lock.wasWrong}
          onSubmit={(password) => {
            // Brings the spinner back until `pdf` arrives or the page asks again, this time with
            // `wasWrong` telling the prompt about the last password.
            setLock(null)
            gate.methods.givePassword(password).catch(logPdfFailure)
          }}
        />
      ) : (
        <PdfSpinner />
      )}
    </>
  )
}

/** The menu's edge lies there. */
const MENU_MARGIN = 40

/** The view has buttons of its own for a selection. */
const NO_MENU: [] = []

/**
 * The result is memoized because an effect in `Pages` depends on it: a new object on each render
 * would send the look to the page each time.
 */
function usePdfLook(doc: Document): PdfLook {
  const isDark = useThemeType() === DisplayTheme.Dark
  // Colors are inverted only if the setting and the dark theme are both on.
  const isInverted = globalState(({ client }) => client.shouldInvertPDFColors) && isDark
  // A missing rotation counts as 0, and so does one that isn't a multiple of 90: 270 stays 270, 45
  // becomes 0.
  const rotation = doc.source_specific_data?.pdf?.rotation ?? 0
  return useMemo(
    () => ({
      isInverted,
      background: isInverted ? [14, 14, 14] : [241, 241, 241],
      highlightColor: getAnnotationStrokeColor(isInverted),
      rotation: rotation % 90 === 0 ? rotation : 0,
    }),
    [isInverted, rotation],
  )
}

/**
 * Runs once `Pages` is mounted, so the time shown includes the wait for interactions as well as
 * for the file.
 */
function useFetchTimeToast(): void {
  const startTime = useComponentStartLoadTime()
  const isWanted = useMobileDeveloperSetting('showPdfFileFetchedTime')
  useEffect(() => {
    if (isWanted && startTime) {
      createToast({ content: `File fetched in  ${Date.now() - startTime}`, category: 'success' })
    }
  }, [isWanted, startTime])
}

const styles = StyleSheet.create({
  view: { ...StyleSheet.absoluteFill },
  pages: { flex: 1 },
  page: { flex: 1, backgroundColor: 'transparent' },
})
