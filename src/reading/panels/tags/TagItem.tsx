/*
 * Draws one row of a tag picker and toggles its tag when pressed. The row keeps no state of its
 * own: the check mark follows `isAdded`, so a press becomes visible once the changed tags come
 * back through the props. `pressTag` checks a new name, informs the picker and then starts the
 * change.
 */
import { memo } from 'react'
import { StyleSheet } from 'react-native'
import { addTag, removeTag } from '#/documents/tags/tags'
import { cleanAndValidateTagName, cleanUpTagName } from '#/foundations/documents/tagNames'
import { makeLogger } from '#/foundations/logger'
import { showAlert } from '#/platform/alerts'
import { CheckIcon, TagIcon } from '#/ui/icons/icons'
import { ListItem } from '#/ui/list/ListItem'
import { SvgIcon } from '#/ui/SvgIcon'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const logger = makeLogger('TagItem')

export interface TagItemProps {
  /** The document or highlight that is tagged. */
  docId: string
  /** For a new tag, as typed. */
  tagName: string
  /**
   * Also decides what a press does: true removes the tag, false adds it.
   */
  isAdded: boolean
  isNewTag?: boolean
  onPress: (tagName: string) => void
}

export function pressTag({ docId, tagName, isAdded, isNewTag, onPress }: TagItemProps): void {
  const cleanName = cleanUpTagName(tagName)
  // Only new names are validated, so a tag that already exists can be taken off even if its name
  // would fail.
  const { validationError } = isNewTag ? cleanAndValidateTagName(cleanName) : {}
  if (validationError) {
    showAlert('Validation error', validationError.message)
    return
  }
  // Comes after validation, so a rejected name never reaches the picker, and before the change, so
  // the picker can react without waiting for it. It gets the name as typed, not cleaned.
  onPress(tagName)
  const change = isAdded ? removeTag : addTag
  change(docId, cleanName, { userInteraction: 'unknown' }).catch((error) =>
    // The check mark shows what the document has.
    logger.error('Could not change a tag', { error }),
  )
}

/** A tag that a press adds or takes away. */
export const TagItem = memo(function TagItem(props: TagItemProps) {
  const { tagName, isAdded, isNewTag } = props
  const theme = useTheme()
  return (
    <ListItem
      role="checkbox"
      aria-checked={isAdded}
      aria-label={isNewTag ? `Create tag ${cleanUpTagName(tagName)}` : undefined}
      onPress={() => pressTag(props)}
    >
      <SvgIcon svg={TagIcon} color={theme.text} />
      <SheetThemedText size={18} numberOfLines={1} style={styles.name}>
        {cleanUpTagName(tagName)}
      </SheetThemedText>
      {isAdded ? <SvgIcon svg={CheckIcon} color={theme.iconInteractive} /> : null}
    </ListItem>
  )
})

const styles = StyleSheet.create({ name: { flex: 1, marginHorizontal: 10 } })
