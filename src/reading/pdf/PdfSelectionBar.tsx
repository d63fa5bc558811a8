/*
 * Shows a floating bar while the pages report a selection. The bar knows only that a selection
 * exists; text and boxes are fetched with takeSelection when a button is pressed, then go to the
 * clipboard or to highlightSelection, which stores them.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { AppSidePdfGate } from '#/pdf-frame/messages'
import { FloatingBar, FloatingBarButton } from '#/reading/annotationBar/BarButtons'
import { logPdfFailure, usePdfEvent } from '#/reading/pdf/pdfEvents'
import { highlightSelection } from '#/reading/pdf/pdfHighlights'
import { createToast } from '#/store/toasts'
import { unsetFocusedHighlightIdIfSafe } from '#/store/transientState'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { CopyIcon, HighlightIcon } from '#/ui/icons/icons'

/** What can be done with text that is selected on the pages. */
export function PdfSelectionBar({ gate, docId }: { gate: AppSidePdfGate; docId: string }) {
  const [hasSelection, setHasSelection] = useState(false)
  usePdfEvent(gate, 'selection-changed', ({ exists }) => {
    setHasSelection(exists)
    // A new selection gives up the focused highlight; the end of a selection leaves the focus as
    // it is.
    if (exists) {
      unsetFocusedHighlightIdIfSafe()
    }
  })
  if (!hasSelection) {
    return null
  }

  const copy = async () => {
    const parts = await gate.methods.takeSelection()
    // A selection over several pages comes in several parts, which are joined with line breaks.
    await copyTextToClipboard(parts.map(({ text }) => text).join('\n'))
  }
  const highlight = async () => {
    // Reading the selection and storing it share one catch, so the reader sees the same toast
    // whichever fails.
    try {
      await highlightSelection(docId, await gate.methods.takeSelection())
    } catch (error) {
      logPdfFailure(error)
      createToast({ content: "Couldn't save the highlight", category: 'error' })
    }
  }
  return (
    <FloatingBar style={styles.bar}>
      <FloatingBarButton label="Copy" icon={CopyIcon} onPress={() => copy().catch(logPdfFailure)} />
      <FloatingBarButton label="Highlight" icon={HighlightIcon} onPress={() => void highlight()} />
    </FloatingBar>
  )
}

const styles = StyleSheet.create({ bar: { position: 'absolute', right: 16, bottom: 190 } })
