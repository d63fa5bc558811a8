import { type ReactElement, useCallback, useEffect, useMemo, useState } from 'react'
import { hasTag } from '#/documents/tags/tagRecords'
import { cleanUpTagName } from '#/foundations/documents/tagNames'
import { TagItem } from '#/reading/panels/tags/TagItem'
import { getTagChoice } from '#/reading/panels/tags/tagChoice'
import { useDocumentTagsAsObject } from '#/store/documentHooks'
import { useGlobalTagsAsArray } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'

interface FilteredTagItemsOptions {
  /** The document or highlight that is tagged. */
  docId: string | null | undefined
  filterValue: string
  isShown: boolean
  onTagPress?: () => void
}

/**
 * The rows of a tag picker. The tags that were there when it opened, and those pressed since, stay at
 * the top: a row doesn't jump away under the finger.
 */
export function useFilteredTagItems({
  docId,
  filterValue,
  isShown,
  onTagPress,
}: FilteredTagItemsOptions): ReactElement[] {
  const [tags, { isFetching }] = useDocumentTagsAsObject(docId)
  const [accountTags] = useGlobalTagsAsArray()
  const tagNamesUsedRecently = globalState((state) => state.tagNamesUsedRecently)
  const isReady = isShown && !isFetching
  const [topTags, setTopTags] = useState<ReadonlyMap<string, string> | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is tagged meanwhile keeps its place in the list
  useEffect(() => {
    setTopTags(isReady ? new Map(Object.entries(tags).map(([id, { name }]) => [id, name])) : null)
  }, [isReady, docId])

  const choice = useMemo(
    () =>
      topTags &&
      getTagChoice({ accountTags, filterText: filterValue, topTags, tagNamesUsedRecently }),
    [accountTags, filterValue, topTags, tagNamesUsedRecently],
  )
  const onPress = useCallback(
    (name: string) => {
      const cleanName = cleanUpTagName(name)
      setTopTags((names) => names && new Map([...names, [cleanName.toLowerCase(), cleanName]]))
      onTagPress?.()
    },
    [onTagPress],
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
        isAdded={hasTag(tags, name)}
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
