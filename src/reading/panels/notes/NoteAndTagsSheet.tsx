/*
 * Shows one bottom sheet with two tabs, a note field and a filtered tag list, for whichever record
 * its parent names. The parent owns the open tab and the stored note; the sheet holds only the
 * filter and, through `useNoteDraft`, the typed text. Typing changes the draft, which goes back to
 * the record through `saveNote`. The field is left out until there is a text to show.
 */
import { useCallback, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DOCUMENT_IS_GONE } from '#/documents/goneDocument'
import { cleanUpTagName } from '#/foundations/documents/tagNames'
import { Spacing } from '#/foundations/layout/spacing'
import type { SubMenu } from '#/foundations/screenEnums'
import { AnimatedWhisperkind } from '#/reading/panels/notes/AnimatedWhisperkind'
import { NoteField } from '#/reading/panels/notes/NoteField'
import { SubMenuSwitcher } from '#/reading/panels/notes/SubMenuSwitcher'
import { useNoteDraft } from '#/reading/panels/notes/useNoteDraft'
import { FilterTagsInput } from '#/reading/panels/tags/FilterTagsInput'
import { pressTag } from '#/reading/panels/tags/TagItem'
import { useFilteredTagItems } from '#/reading/panels/tags/useFilteredTagItems'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'
import { VirtualizedBottomSheetList } from '#/ui/sheet/VirtualizedBottomSheetList'
import { keepFieldFocus } from '#/ui/text/keepFieldFocus'

const TAG_ROW_HEIGHT = 49

interface NoteAndTagsSheetProps {
  /** The document or highlight that is annotated. */
  recordId: string | null
  /** Another device has deleted the document. What was typed by then stays in its field. */
  isGone?: boolean
  /** Absent until it has been read. */
  storedNote: string | undefined
  /**
   * `knownText` is what the field takes the record to hold. It lets the saver tell what others
   * have written since and keep it, as `saveHighlightNote` does.
   */
  saveNote: (recordId: string, text: string, knownText: string) => Promise<unknown>
  /** The open one of the two tabs below, or null. */
  tab: SubMenu | null
  /**
   * Documents and highlights have submenus of their own; these two name the pair that this sheet
   * changes between.
   */
  noteTab: SubMenu
  tagsTab: SubMenu
  notePlaceholder: string
  tagsPlaceholder: string
  onClose?: () => void
}

/** Where a document or a highlight gets its note and its tags. */
export function NoteAndTagsSheet({
  recordId,
  isGone = false,
  storedNote,
  saveNote,
  tab,
  noteTab,
  tagsTab,
  notePlaceholder,
  tagsPlaceholder,
  onClose,
}: NoteAndTagsSheetProps) {
  const isOnTags = tab === tagsTab
  const isAssistantWriting = globalState(({ gptPromptLoading }) => gptPromptLoading)
  // Without an open tab the owner is null, which is how a draft knows that its field is closed. A
  // closed sheet therefore looks like a change of record, even if `recordId` stays the same.
  const { text, setText, saveDraft } = useNoteDraft({
    ownerId: tab && recordId,
    text: storedNote,
    save: saveNote,
  })
  // A deleted document closes the sheet on the tags tab, or if its note was never read. On the
  // note tab a text that is already there keeps the sheet open, so that it can still be copied
  // out.
  useCloseWhenGone(tab ?? noteTab, isGone && (isOnTags || text === undefined), DOCUMENT_IS_GONE)
  const [filterText, setFilterText] = useState('')
  const tagItems = useFilteredTagItems({
    docId: recordId,
    filterValue: filterText,
    isShown: isOnTags,
    onTagPress: useCallback(() => setFilterText(''), []),
  })
  // Submitting presses the listed tag whose name equals the typed one, whatever the case of its
  // letters. A tag that is already added is left alone, and a name that is not in the list does
  // nothing.
  const addTypedTag = () => {
    const toKey = (name: string) => cleanUpTagName(name).toLowerCase()
    const typed = tagItems.find(({ props }) => toKey(props.tagName) === toKey(filterText))?.props
    if (typed && !typed.isAdded) {
      pressTag(typed)
    }
  }
  // The record stays the same when the tab changes, so the draft has to be told here that its
  // field is going away.
  useEffect(() => {
    if (isOnTags) {
      saveDraft()
    }
  }, [isOnTags, saveDraft])

  const close = () => {
    setFilterText('')
    // The tab is also null when the parent holds the sheet back. There is no submenu to close
    // then, and `onClose` must not run, as it may drop the focus of a highlight.
    if (tab) {
      onClose?.()
      void setMobileSubmenuOpen(tab, false)
    }
  }
  return (
    <BottomSheet
      isOpen={tab !== null}
      label="Note and tags"
      onClose={close}
      openHeight={350}
      scrollAllowance={isOnTags ? 450 : 0}
      disablePanHandlers={!isOnTags}
      contentKey={filterText}
      topRowComponent={
        <View style={styles.top}>
          <BottomSheetTopRow rightButtonText="Done" onRightButtonPress={close}>
            <SubMenuSwitcher subMenu={tab ?? noteTab} noteTab={noteTab} tagsTab={tagsTab} />
          </BottomSheetTopRow>
          {isOnTags ? (
            <FilterTagsInput
              value={filterText}
              setValue={setFilterText}
              onSubmit={addTypedTag}
              placeholder={tagsPlaceholder}
            />
          ) : null}
        </View>
      }
    >
      <View {...keepFieldFocus} style={styles.body}>
        {isOnTags ? (
          <VirtualizedBottomSheetList itemHeight={TAG_ROW_HEIGHT} style={styles.tags}>
            {tagItems}
          </VirtualizedBottomSheetList>
        ) : text === undefined ? null : (
          <NoteField
            text={text}
            setText={setText}
            placeholder={notePlaceholder}
            autoFocus={!isAssistantWriting}
          />
        )}
        {isAssistantWriting && !isOnTags ? <AnimatedWhisperkind /> : null}
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  top: { width: '100%' },
  tags: { marginTop: 4 },
  body: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
})
