import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { useListOnScreen } from '#/library/listOnScreen'
import { useGlobalTagsAsArray } from '#/store/lists/libraryHooks'

/** The tag whose documents the list on screen shows. */
export function useTagOnScreen(): GlobalTag | undefined {
  const { tagName } = useListOnScreen()
  const [tags] = useGlobalTagsAsArray()
  return tagName ? tags.find(({ name }) => name === tagName) : undefined
}
