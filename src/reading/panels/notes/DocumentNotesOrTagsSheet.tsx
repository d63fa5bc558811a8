/*
 * Ties the shared note and tags sheet to the focused document: the store supplies the note, the
 * open submenu picks the tab, and what is typed goes back through `saveDocumentNote`.
 */
import { useEffect } from 'react'
import { saveDocumentNote } from '#/documents/documentActions'
import { SubMenu } from '#/foundations/screenEnums'
import { NoteAndTagsSheet } from '#/reading/panels/notes/NoteAndTagsSheet'
import { useTypedNote } from '#/reading/panels/notes/typedNote'
import { useFocusedDocumentId, usePartialDocument } from '#/store/documentHooks'
import { setMobileLastAnnotationSubpanelOpened } from '#/store/settings/settings'
import { useMobileSubmenuOpen } from '#/store/sheets'

const saveNote = (docId: string, text: string, knownText: string) =>
  saveDocumentNote(docId, text, { userInteraction: 'tap' }, knownText)

/** Note and tags of the focused document. */
export function DocumentNotesOrTagsSheet() {
  const docId = useFocusedDocumentId()
  // While it is fetching, the document counts neither as gone nor as read. After that, one without
  // notes gives an empty text, not undefined, so that the field can open.
  const [doc, { isFetching }] = usePartialDocument(docId, ['notes'])
  const isNoteOpen = useMobileSubmenuOpen(SubMenu.DocNote)
  const isTagsOpen = useMobileSubmenuOpen(SubMenu.Tags)
  const tab = isNoteOpen ? SubMenu.DocNote : isTagsOpen ? SubMenu.Tags : null
  // Closing the sheet makes the tab null, which is not recorded, so the last open tab stays
  // remembered.
  useEffect(() => {
    if (tab) {
      void setMobileLastAnnotationSubpanelOpened(tab)
    }
  }, [tab])
  // Runs whatever the tab is, so a note left by the last run is saved even while the sheet stays
  // closed.
  useTypedNote()
  return (
    <NoteAndTagsSheet
      recordId={docId}
      isGone={!doc && !isFetching}
      storedNote={doc && !isFetching ? (doc.notes ?? '') : undefined}
      saveNote={saveNote}
      tab={tab}
      noteTab={SubMenu.DocNote}
      tagsTab={SubMenu.Tags}
      notePlaceholder="Add a document note..."
      tagsPlaceholder="Filter document tags"
    />
  )
}
