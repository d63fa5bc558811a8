import { type ReactElement, useCallback, useEffect, useMemo, useState } from 'react'
import { cleanUpTagName } from '#/foundations/documents/tagNames'
import { TagItem, type TagItemProps } from '#/reading/panels/tags/TagItem'
import { getTagChoice } from '#/reading/panels/tags/tagChoice'
import { useDocumentTagsAsObject } from '#/store/documentHooks'
import { useGlobalTagsAsArray } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'
import { passOverSlowTouch, passOverTouches } from '#/ui/window/TouchGuard'

interface FilteredTagItemsOptions {
  /** The document or highlight that is tagged. */
  docId: string | null | undefined
  filterValue: string
  isShown: boolean
  onTagPress?: () => void
}

/**
 * The rows of a tag picker. They keep their places, whatever is tagged meanwhile, until it opens again or
 * the search text changes: a row doesn't jump away under the finger.
 */
export function useFilteredTagItems({
  docId,
  filterValue,
  isShown,
  onTagPress,
}: FilteredTagItemsOptions): ReactElement<TagItemProps>[] {
  const [tags, { isFetching }] = useDocumentTagsAsObject(docId)
  const [accountTags, accountTagsInfo] = useGlobalTagsAsArray()
  const isReady = isShown && !isFetching && !accountTagsInfo.isFetching
  const [topTags, setTopTags] = useState<ReadonlyMap<string, string> | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is tagged meanwhile keeps its place in the list
  useEffect(() => {
    setTopTags(isReady ? new Map(Object.entries(tags).map(([id, { name }]) => [id, name])) : null)
  }, [isReady, docId])

  // biome-ignore lint/correctness/useExhaustiveDependencies(accountTags): each press changes the counts
  const choice = useMemo(() => {
    const { tagNamesUsedRecently } = globalState.getState()
    return (
      topTags &&
      getTagChoice({ accountTags, filterText: filterValue, topTags, tagNamesUsedRecently })
    )
  }, [filterValue, topTags])
  const onPress = useCallback(
    (name: string) => {
      // A press ends the search: the full list comes under the finger, and begins with what was found.
      if (filterValue) {
        passOverTouches()
        passOverSlowTouch()
        const cleanName = cleanUpTagName(name)
        setTopTags((names) => names && new Map([...names, [cleanName.toLowerCase(), cleanName]]))
      }
      onTagPress?.()
    },
    [filterValue, onTagPress],
  )

  return useMemo(() => {
    if (!docId || !choice) {
      return []
    }
    const rows = choice.tags.map(({ id, name }) => (
      <TagItem
        key={id}
        docId={docId}
        tagName={name}
        isAdded={Object.hasOwn(tags, id)}
        onPress={onPress}
      />
    ))
    if (choice.offersNewTag) {
      rows.push(
        <TagItem
          key="add-new-tag"
          docId={docId}
          tagName={filterValue}
          isAdded={false}
          isNewTag
          onPress={onPress}
        />,
      )
    }
    return rows
  }, [docId, choice, tags, filterValue, onPress])
}
