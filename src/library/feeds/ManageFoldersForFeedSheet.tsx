/*
 * Lets a person choose the folders that hold the feed on screen, and create a folder in the same
 * step. One text field serves both purposes: it filters the existing folders, and when none
 * matches, its text is offered as a new folder. Marks are kept by useMarks over the stored folder
 * ids until save writes them. Saving updates the existing folders first and then creates the new
 * one with the feed already in it.
 */
import { without } from 'lodash-es'
import { useState } from 'react'
import { createRssFolder, updateFoldersAssociatedToFeed } from '#/documents/feeds/feedFolders'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { holdsTyped } from '#/foundations/text/text'
import { MarkableItem } from '#/library/feeds/MarkableItem'
import { useMarks } from '#/library/feeds/useMarks'
import { useListOnScreen } from '#/library/listOnScreen'
import { useFoldersByFeedId, useRssFolders } from '#/store/lists/feedFolderHooks'
import { useFilteredViews } from '#/store/lists/filteredViewHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { FolderIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { SvgIcon } from '#/ui/SvgIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'
import { useTheme } from '#/ui/theming'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const logger = makeLogger('ManageFoldersForFeedSheet')
const BY_TAP = { userInteraction: 'tap' }
/**
 * Lets the row of a folder that doesn't exist yet be marked like the others. It must be taken out
 * of the ids before they are stored, as no folder has it.
 */
const NEW_FOLDER_ID = 'new-folder'

const close = () => void setMobileSubmenuOpen(SubMenu.ManageFoldersForFeed, false)

/** Which folders hold the feed on screen. A name that no folder has makes a new one. */
export function ManageFoldersForFeedSheet() {
  const { iconSecondary } = useTheme()
  const windowHeight = useWindowHeight()
  const { feedId } = useListOnScreen()
  const views = useFilteredViews()
  const folders = useRssFolders()
  const storedIds = (useFoldersByFeedId()[feedId] ?? []).map(({ id }) => id)
  const [newFolderName, setNewFolderName] = useState('')
  const { markedIds, toggle, forget, forgetAll } = useMarks(storedIds)

  // A folder record has no name of its own in use here; the name comes from the view that belongs
  // to it and is undefined if that view isn't found.
  const rows = folders
    .map(({ id, filteredViewId }) => ({ id, name: views[filteredViewId]?.name }))
    .filter(({ name }) => holdsTyped(name, newFolderName))
  // The offer appears only when no folder matches. With the folders "News" and "Tech", typing
  // "Art" leaves no rows, so a single row "Art" is added. The filter above has made a new array,
  // so the push doesn't touch the store.
  if (rows.length === 0 && newFolderName) {
    rows.push({ id: NEW_FOLDER_ID, name: newFolderName })
  }

  const save = async () => {
    try {
      // Without a feed there is nothing to store, and the sheet just closes.
      if (feedId) {
        updateFoldersAssociatedToFeed({
          rssSourceId: feedId,
          updatedRssFolderIds: without(markedIds, NEW_FOLDER_ID),
          currentRssFolderIds: storedIds,
          options: BY_TAP,
        })
        // Each change of the text removes this mark, so if it is here, the current text is the
        // very name that the person marked.
        if (markedIds.includes(NEW_FOLDER_ID)) {
          await createRssFolder(newFolderName, '', { userInteraction: 'click' }, [feedId])
        }
      }
      // Skipped when creating the folder fails, so the typed name and the marks are still there
      // for another try.
      close()
    } catch (error) {
      logger.error('Could not create the folder', { error })
      createToast({ content: 'The folder could not be created', category: 'error' })
    }
  }
  return (
    <TitledSheet
      sheet={SubMenu.ManageFoldersForFeed}
      title="Manage folders with feed"
      openHeight={400}
      scrollAllowance={windowHeight - 450}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      onRightButtonPress={() => void save()}
      onClose={() => {
        setNewFolderName('')
        forgetAll()
      }}
      holdsTyped={Boolean(newFolderName)}
    >
      <SheetThemedTextInput
        autoFocus
        value={newFolderName}
        onChangeText={(text) => {
          setNewFolderName(text)
          // The mark was for the name before.
          forget(NEW_FOLDER_ID)
        }}
        placeholder="New folder..."
        style={{ marginTop: 16 }}
      />
      <List>
        {rows.map(({ id, name = '' }) => (
          <MarkableItem
            key={id}
            name={name}
            image={<SvgIcon svg={FolderIcon} color={iconSecondary} width={22} height={22} />}
            isMarked={markedIds.includes(id)}
            onPress={() => toggle(id)}
          />
        ))}
      </List>
    </TitledSheet>
  )
}
