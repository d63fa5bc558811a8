/*
 * Lays out the right sidebar: links on top and, below them, the info panel and the notebook lying
 * over each other. The document and its highlights are read here, and the highlights serve both
 * the count in the links and the notebook. The panels are mounted a second after the sidebar, and
 * from then on visiblePanel only decides which of them is seen. Pressing a highlight goes to it in
 * the text, and its ellipsis opens a sheet of actions.
 */
import { isEqual } from 'lodash-es'
import { memo, type ReactNode, useCallback, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useHighlights } from '#/documents/highlights/highlightHooks'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { InfoPanel } from '#/reading/panels/info/InfoPanel'
import { INFO_FIELDS } from '#/reading/panels/info/infoFields'
import { NavLinks } from '#/reading/panels/info/NavLinks'
import { goToHighlight } from '#/reading/panels/notebook/goToHighlight'
import { NotebookPanel } from '#/reading/panels/notebook/NotebookPanel'
import { usePartialFirstClassDocument } from '#/store/documentHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { setMobileIdForNotebookHighlightActionsSheet } from '#/store/transientState'
import { VisiblePanel } from '#/store/window/visiblePanel'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { HIDDEN } from '#/ui/window/tabOptions'

/** A document that has just opened is read first. */
const PANELS_DELAY_MS = 1000

/**
 * Compared in depth by isEqual before a render. Functions are equal only when they are the same
 * one, so a callback made anew each time by the parent would defeat the memo.
 */
interface DocumentInfoContainerProps {
  openDocId: string
  visiblePanel: VisiblePanel
  setVisiblePanel: (panel: VisiblePanel) => void
  /** Closes the sidebars. */
  returnToReadingView: () => void
}

/** The right sidebar: what is known about the open document, and what the person wrote in it. */
export const DocumentInfoContainer = memo(function DocumentInfoContainer({
  openDocId,
  visiblePanel,
  setVisiblePanel,
  returnToReadingView,
}: DocumentInfoContainerProps) {
  const styles = useStyleWithTheme(makeStyles)
  const [doc] = usePartialFirstClassDocument(openDocId, INFO_FIELDS)
  const highlights = useHighlights({ parentDocId: openDocId })
  // Never goes back to false. When openDocId changes in a mounted sidebar, the panels are there at
  // once, without a second delay.
  const [arePanelsMounted, setArePanelsMounted] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setArePanelsMounted(true), PANELS_DELAY_MS)
    // Keeps a sidebar that is gone within the second from setting its state afterwards.
    return () => clearTimeout(timer)
  }, [])

  // Stays the same function until the document or returnToReadingView changes, so the notebook
  // isn't handed a new one at each render.
  const onPressHighlight = useCallback(
    (highlight: Highlight) => void goToHighlight({ doc, highlight, returnToReadingView }),
    [doc, returnToReadingView],
  )
  // Comes after the hooks, as they have to run in the same order at each render. The timer is
  // therefore already running while the document is awaited.
  if (!doc) {
    return null
  }
  return (
    <View style={styles.sidebar}>
      <NavLinks
        visiblePanel={visiblePanel}
        setVisiblePanel={setVisiblePanel}
        highlightCount={highlights.length}
        hasDocNote={Boolean(doc.notes)}
      />
      <View style={styles.panels}>
        {arePanelsMounted ? (
          <>
            <Panel active={visiblePanel === VisiblePanel.Info}>
              <InfoPanel doc={doc} onInfoItemClicked={returnToReadingView} />
            </Panel>
            <Panel active={visiblePanel === VisiblePanel.Notebook}>
              <NotebookPanel
                doc={doc}
                highlights={highlights}
                onPressHighlight={onPressHighlight}
                onPressHighlightEllipsis={openHighlightActions}
              />
            </Panel>
          </>
        ) : null}
      </View>
    </View>
  )
}, isEqual)

/**
 * Opening the sheet passes no id along, so the highlight is set, and awaited, before that.
 */
async function openHighlightActions({ id }: Highlight): Promise<void> {
  await setMobileIdForNotebookHighlightActionsSheet(id)
  await setMobileSubmenuOpen(SubMenu.NotebookHighlightActions, true)
}

/** A hidden panel keeps its place, its size and what was unfolded in it. */
const Panel = ({ active, children }: { active: boolean; children: ReactNode }) => (
  <View style={[StyleSheet.absoluteFill, !active && HIDDEN_PANEL]}>{children}</View>
)

/**
 * Written after the spread, so these values win over the same ones in HIDDEN. As the panels cover
 * each other, the hidden one must neither be seen nor catch the presses meant for the other.
 */
const HIDDEN_PANEL = { ...HIDDEN, opacity: 0, pointerEvents: 'none' } as const

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    sidebar: { flex: 1, paddingTop: 32, backgroundColor: theme.backgroundElevated },
    panels: { flex: 1, borderTopWidth: 1, borderTopColor: theme.borderSecondaryAlpha },
  })
