/*
 * Keeps the highlights on the pages of one document in step with the library, and draws no
 * elements of its own. Highlights go out through the gate together with the focused id. A tap on
 * one comes back as the new focused id, which runs the effects again and brings its place into
 * view.
 */
import { memo, useEffect, useMemo } from 'react'
import { useHighlights } from '#/documents/highlights/highlightHooks'
import { useAppEvent } from '#/foundations/useAppEvent'
import type { AppSidePdfGate } from '#/pdf-frame/messages'
import {
  setHighlightIdToScrollTo,
  useHighlightIdToScrollTo,
} from '#/reading/opening/openDocumentState'
import { logPdfFailure, usePdfEvent } from '#/reading/pdf/pdfEvents'
import { toDrawnHighlight } from '#/reading/pdf/pdfHighlights'
import { focusedHighlightIdState } from '#/store/state/globalState'
import { setFocusedHighlightId } from '#/store/transientState'

/**
 * The pages draw what the library has, and nothing else: a new highlight, one from another device
 * and an undo all reach them this one way.
 */
export const PdfContentFramePuppeteer = memo(function PdfContentFramePuppeteer({
  gate,
  docId,
}: {
  gate: AppSidePdfGate
  docId: string
}) {
  const highlights = useHighlights({ parentDocId: docId })
  // Highlights without a place drop out here, as toDrawnHighlight returns an empty list for them.
  // The memo keeps the array identical between renders, so the effects don't send it again each
  // time.
  const drawn = useMemo(() => highlights.flatMap(toDrawnHighlight), [highlights])
  const focusedId = focusedHighlightIdState((state) => state.focusedHighlightId)
  useEffect(() => {
    gate.methods.setHighlights(drawn, focusedId).catch(logPdfFailure)
  }, [gate, drawn, focusedId])

  const idToScrollTo = useHighlightIdToScrollTo()
  const wanted = drawn.find(({ id }) => id === idToScrollTo)
  useEffect(() => {
    if (wanted) {
      gate.methods.showPlace(wanted).catch(logPdfFailure)
      // Clearing the id makes this a one-time jump. Until a highlight with that id is among the
      // drawn ones, the request stays pending.
      void setHighlightIdToScrollTo(null)
    }
  }, [gate, wanted])

  const focused = drawn.find(({ id }) => id === focusedId)
  useEffect(() => {
    if (focused) {
      gate.methods.showPlace(focused).catch(logPdfFailure)
    }
  }, [gate, focused])

  usePdfEvent(gate, 'highlight-tapped', setFocusedHighlightId)
  useAppEvent(
    'getContentFromHighlightId',
    (highlightId: string) => highlights.find(({ id }) => id === highlightId)?.content ?? '',
  )
  return null
})
