/*
 * Two sheets share one form that starts with the name of the tag on screen. Editing cleans the
 * typed name, asks first if it belongs to another tag, stores the new name and then leads away
 * from the list of the old one. Creating a view keeps the tag as it is and saves a query for it
 * under the typed name.
 */
import { useNavigation } from '@react-navigation/native'
import { saveFilteredView } from '#/documents/filteredViews'
import { renameTag } from '#/documents/tags/tags'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanAndValidateTagName } from '#/foundations/documents/tagNames'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { needsToMergeTags } from '#/library/tags/needsToMergeTags'
import { useTagOnScreen } from '#/library/tags/useTagOnScreen'
import { makeWayOutOfTag } from '#/library/views/replaceListOnScreen'
import { showAlert } from '#/platform/alerts'
import { useGlobalTagsAsObject } from '#/store/lists/libraryHooks'
import { createToast } from '#/store/toasts'
import { confirm } from '#/ui/sheet/confirm'
import { FormSheet } from '#/ui/sheet/FormSheet'
import { useCloseWhenGone } from '#/ui/sheet/useCloseWhenGone'

const logger = makeLogger('tagSheets')
const BY_TAP = { userInteraction: 'tap' }

interface TagFormBottomSheetProps {
  subMenuName: SubMenu
  title: string
  onSave: (name: string, tag: GlobalTag) => void
}

/** One name, which begins as that of the tag on screen. */
function TagFormBottomSheet({ subMenuName, title, onSave }: TagFormBottomSheetProps) {
  const { tag, isFetching } = useTagOnScreen()
  // A missing tag proves nothing while the tags are still being fetched, so it counts as gone only
  // once that has ended.
  useCloseWhenGone(subMenuName, !tag && !isFetching, 'This tag no longer exists')
  return tag ? (
    <FormSheet
      sheet={subMenuName}
      title={title}
      openHeight={300}
      fields={[{ name: 'name', label: 'Name', placeholder: 'Name' }]}
      initialTexts={{ name: tag.name }}
      findMistake={({ name }) => (name ? undefined : 'Please, enter a name')}
      onAccept={({ name }) => onSave(name, tag)}
    />
  ) : null
}

/** Renames the tag in every document and every saved view. */
export function EditTagSheet() {
  const navigation = useNavigation()
  const [globalTagsObject] = useGlobalTagsAsObject()

  const rename = async (prevTagName: string, newTagName: string) => {
    // Found now: by the end the person may be anywhere, and stays there.
    const wayOut = makeWayOutOfTag(navigation.getState(), newTagName)
    // Leaving the list waits for the stored name. After a failure the catch returns early, so the
    // list of the old name stays where it is.
    try {
      await renameTag({ prevTagName, newTagName, options: BY_TAP })
    } catch (error) {
      logger.error('Could not rename the tag', { error })
      createToast({ content: 'The tag could not be renamed', category: 'error' })
      return
    }
    // There may be nothing to dispatch, as for a saved view outside the library tab. Otherwise the
    // action names its route and stack by key, so a screen opened in the meantime is not the one
    // replaced.
    if (wayOut) {
      navigation.dispatch(wayOut)
    }
  }
  // The cleaned name is both checked and stored. With a tag "italy" present, renaming "Rome" to
  // "ITALY" asks about merging, while "Rome" to "ROME" finds the tag itself and goes ahead without
  // a question.
  const save = (name: string, { name: prevTagName }: GlobalTag) => {
    const { cleanTagName, validationError } = cleanAndValidateTagName(name)
    if (validationError) {
      showAlert('Validation error', validationError.message)
    } else if (needsToMergeTags({ globalTagsObject, prevTagName, newTagName: cleanTagName })) {
      // The rename runs only from this callback, so declining changes nothing.
      confirm(
        'Merge tags?',
        `Are you sure you want to merge the tag "${prevTagName}" into the existing "${cleanTagName}" tag?`,
        () => void rename(prevTagName, cleanTagName),
      )
    } else {
      void rename(prevTagName, cleanTagName)
    }
  }
  return <TagFormBottomSheet subMenuName={SubMenu.EditTag} title="Edit tag" onSave={save} />
}

/** Saves a view that shows the tag. */
export const CreateViewFromTag = () => (
  <TagFormBottomSheet
    subMenuName={SubMenu.CreateViewFromTag}
    title="Create view"
    onSave={(name, tag) =>
      void saveFilteredView({ name, description: '', query: `tag:"${tag.name}"` }, '', BY_TAP)
    }
  />
)
