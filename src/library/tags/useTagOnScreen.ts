import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { cleanUpTagName } from '#/foundations/documents/tagNames'
import { useListOnScreen } from '#/library/listOnScreen'
import { useGlobalTagsAsArray } from '#/store/lists/libraryHooks'

/** The tag whose documents the list on screen shows. */
export function useTagOnScreen(): { tag: GlobalTag | undefined; isFetching: boolean } {
  const { tagName } = useListOnScreen()
  const [tags, { isFetching }] = useGlobalTagsAsArray()
  // Queries find a tag in any case of its letters.
  const key = cleanUpTagName(tagName).toLowerCase()
  return { tag: tags.find(({ name }) => name.toLowerCase() === key), isFetching }
}
