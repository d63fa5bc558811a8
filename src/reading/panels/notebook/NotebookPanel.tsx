/*
 * Lays out the notebook of a document as one scrolling list, with the document note in the list's
 * header and a row for each highlight below it. The panel changes nothing in the highlights
 * itself: presses on a row go to the callbacks of its parent, while the note and the export button
 * open their own sheets. The export button stands outside the list, so it stays in place during
 * scrolling.
 */
import { FlashList } from '@shopify/flash-list'
import { isEqual } from 'lodash-es'
import { memo } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { HighlightContainer } from '#/reading/panels/notebook/HighlightContainer'
import { openDocNoteSubMenu, openExportAllHighlightsActionsSheet } from '#/store/sheets'
import { copyTextToClipboard } from '#/ui/copyTextToClipboard'
import { ListCell } from '#/ui/list/ListCell'
import { useSteadyRows } from '#/ui/list/useSteadyRows'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

interface NotebookPanelProps {
  doc: Pick<Document, 'id' | 'category' | 'notes'>
  /**
   * Shown in the order given. The ids serve as keys of the list, so each may occur only once.
   */
  highlights: Highlight[]
  /**
   * The memo below compares props with isEqual: documents and highlights by their content, but
   * functions by identity. A parent that passes a new function on each render makes the whole
   * panel render again, even when nothing in the document has changed.
   */
  onPressHighlight: (highlight: Highlight) => void
  onPressHighlightEllipsis: (highlight: Highlight) => void
}

/** What the person has written and marked in the open document. */
export const NotebookPanel = memo(function NotebookPanel({
  doc,
  highlights,
  onPressHighlight,
  onPressHighlightEllipsis,
}: NotebookPanelProps) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={styles.panel}>
      <FlashList
        CellRendererComponent={ListCell}
        {...useSteadyRows()}
        data={highlights}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <HighlightContainer
            doc={doc}
            highlight={item}
            onPress={onPressHighlight}
            onPressHighlightEllipsis={onPressHighlightEllipsis}
          />
        )}
        ListHeaderComponent={
          <View style={styles.header}>
            <ThemedText secondary role="heading" style={styles.heading}>
              Document Note
            </ThemedText>
            <DocumentNote notes={doc.notes} />
            <ThemedText secondary role="heading" style={styles.heading}>
              Highlights
            </ThemedText>
          </View>
        }
        ListFooterComponent={<View style={styles.end} />}
      />
      {highlights.length > 0 && !isHarrowin() ? (
        <TouchableOpacity
          role="button"
          style={styles.footer}
          onPress={() => void openExportAllHighlightsActionsSheet()}
        >
          <ThemedText style={styles.link}>Export</ThemedText>
        </TouchableOpacity>
      ) : null}
    </View>
  )
}, isEqual)

/**
 * A missing note and an empty one look the same: both show the button that adds one. A press on an
 * existing note opens it for editing, and holding it for 300 ms copies its text instead.
 */
function DocumentNote({ notes }: { notes?: string }) {
  const styles = useStyleWithTheme(makeStyles)
  const open = () => void openDocNoteSubMenu()
  return notes ? (
    <TouchableOpacity
      role="button"
      delayLongPress={300}
      onPress={open}
      onLongPress={() => void copyTextToClipboard(notes)}
    >
      <ThemedText size={15} style={styles.note}>
        {notes}
      </ThemedText>
    </TouchableOpacity>
  ) : (
    <TouchableOpacity role="button" style={styles.addNote} onPress={open}>
      <ThemedText size={15}>Add document note</ThemedText>
    </TouchableOpacity>
  )
}

/**
 * `end` is 100 of empty space that scrolls with the list, after the last highlight. `footer` is
 * the bar of the export button below the list.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    panel: { flex: 1 },
    header: { gap: 12, paddingHorizontal: 16, paddingTop: 16 },
    heading: { fontSize: 12, fontWeight: '500', textTransform: 'uppercase' },
    note: { lineHeight: 21 },
    addNote: {
      alignSelf: 'flex-start',
      paddingVertical: 10,
      paddingHorizontal: 16,
      borderRadius: 48,
      backgroundColor: theme.buttonSecondaryDefaultColor,
    },
    end: { height: 100 },
    footer: {
      alignItems: 'center',
      padding: 16,
      borderTopWidth: 1,
      borderTopColor: theme.borderSecondaryAlpha,
    },
    link: { color: theme.textInteractive, fontSize: 15, fontWeight: '500' },
  })
