/*
 * Decides which highlight the shared note and tags sheet is about, reads its note and opens the
 * tab that the store asks for. A change of highlight closes what was opened for the one before.
 * Closing the sheet also gives up the focus, unless the image viewer is open.
 */
import { useEffect } from 'react'
import { useHighlightNote } from '#/documents/highlights/highlightHooks'
import { SubMenu } from '#/foundations/screenEnums'
import { useCanHighlight } from '#/reading/annotationBar/canHighlight'
import { isHighlightSheetOpen } from '#/reading/annotationBar/openHighlightSheet'
import { NoteAndTagsSheet } from '#/reading/panels/notes/NoteAndTagsSheet'
import { saveHighlightNote } from '#/reading/panels/notes/saveHighlightNote'
import { usePartialHighlight } from '#/store/documentHooks'
import { setCmdPaletteOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { focusedHighlightIdState, globalState } from '#/store/state/globalState'
import { unsetFocusedHighlightIdIfSafe } from '#/store/transientState'

/**
 * Note and tags of the focused highlight, else of the picture in the image viewer. It waits while a
 * selection can still become a highlight.
 */
export function HighlightSheet() {
  const canHighlight = useCanHighlight()
  const focusedHighlightId = focusedHighlightIdState((state) => state.focusedHighlightId)
  const imageHighlightId = globalState(
    ({ mobileDocumentImageModalData }) => mobileDocumentImageModalData?.highlightId,
  )
  // A focused highlight goes before the picture's, and an empty id counts as none.
  const highlightId = focusedHighlightId || imageHighlightId || null
  const isNoteOpen = useMobileSubmenuOpen(SubMenu.HighlightNote)
  const isTagsOpen = useMobileSubmenuOpen(SubMenu.HighlightTags)

  useEffect(() => {
    // What was opened for another highlight. A text that moves on by itself ends the focus under any other sheet.
    if (highlightId || isHighlightSheetOpen()) {
      void setCmdPaletteOpen(false, { userInteraction: 'unknown' })
    }
  }, [highlightId])

  // Null keeps the sheet closed although its submenu may still be marked as open in the store;
  // once `canHighlight` turns false, the sheet shows by itself. The note wins if both submenus are
  // open.
  let tab: SubMenu | null = null
  if (highlightId && !canHighlight) {
    tab = isNoteOpen ? SubMenu.HighlightNote : isTagsOpen ? SubMenu.HighlightTags : null
  }
  return (
    <NoteAndTagsSheet
      recordId={highlightId}
      storedNote={useStoredNote(highlightId)}
      saveNote={saveHighlightNote}
      tab={tab}
      noteTab={SubMenu.HighlightNote}
      tagsTab={SubMenu.HighlightTags}
      notePlaceholder="Add a highlight note..."
      tagsPlaceholder="Filter highlight tags"
      onClose={() => {
        if (!globalState.getState().mobileDocumentImageModalData) {
          unsetFocusedHighlightIdIfSafe()
        }
      }}
    />
  )
}

/**
 * Undefined means that the highlight or its note is still being read, an empty text that there is
 * no note. Mixing up the two would open an empty field over a note that is still to come.
 */
function useStoredNote(highlightId: string | null): string | undefined {
  const [highlight, { isFetching }] = usePartialHighlight(highlightId, ['children'])
  const [note, noteInfo] = useHighlightNote(highlight)
  const isRead = highlight !== null && !isFetching && !noteInfo.isFetching
  return isRead ? (note?.content ?? '') : undefined
}
