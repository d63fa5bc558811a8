/*
 * Shows the tags in a searchable list, narrowed by the typed text and ordered by the settings that
 * the sheet for sorting tags writes. The text is local to the screen while key and order come from
 * the client state, so a change to any of them renews the list. A press opens the documents of a
 * tag as a filtered list.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useMemo, useState } from 'react'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { holdsTyped } from '#/foundations/text/text'
import { SearchableListScreen } from '#/library/SearchableListScreen'
import { orderTags } from '#/library/sorting/orderRecords'
import { OpenDrawerButton } from '#/lists/OpenDrawerButton'
import { useGlobalTagsAsArray } from '#/store/lists/libraryHooks'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { SortTagsMenuButton } from '#/ui/header/headerButtons'
import { TagIcon } from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import type { LibraryStackParams } from '#/ui/routes'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'

/** All tags; each leads to its documents. */
export function ManageTags({
  route: { params },
  navigation,
}: NativeStackScreenProps<LibraryStackParams, 'ManageTags'>) {
  const { iconSecondary, listItemBackground } = useTheme()
  const [searchText, setSearchText] = useState('')
  // Already filtered, so it may be empty just because nothing matches. That is why `isSearchable`
  // also looks at the text: the field must stay for the user to correct it.
  const tags = useShownTags(searchText)
  // The name is put in quotes in the query, so a tag called "to read" becomes `tag:"to read"` and
  // keeps its space within the term.
  const open = ({ name }: GlobalTag) => {
    navigation.navigate('LibraryFilteredViewDocumentList', {
      screen: FilteredViewScreen.SplitByNothing,
      filterQuery: `tag:"${name}"`,
      queryName: name,
      previousViewName: 'Tags',
      previousRouteName: 'ManageTags',
    })
    // The screen can stay mounted below the one just opened, and would otherwise still hold the
    // old text on the way back.
    setSearchText('')
  }
  return (
    <SearchableListScreen
      title="Tags"
      canGoBack={params?.canGoBack}
      previousViewName={params?.previousViewName}
      leftButton={<OpenDrawerButton navigation={navigation} />}
      headerButtons={<SortTagsMenuButton />}
      placeholder="Find tag"
      showCancel
      isSearchable={tags.length > 0 || searchText !== ''}
      searchText={searchText}
      onSearchTextChanged={setSearchText}
      items={tags}
      renderItem={({ item, index }) => (
        <ListItemWithIcon
          name={item.name}
          isFirst={index === 0}
          isLast={index === tags.length - 1}
          leftElement={<SvgIcon svg={TagIcon} color={iconSecondary} />}
          badgeContent={String(item.firstClassDocumentsCount)}
          itemStyles={{ backgroundColor: listItemBackground }}
          onPress={() => open(item)}
        />
      )}
    />
  )
}

/**
 * Takes the text as an argument and reads the rest from the store, so the caller need not know how
 * tags are sorted.
 */
function useShownTags(searchText: string): GlobalTag[] {
  const [tags] = useGlobalTagsAsArray()
  const key = globalState(({ client }) => client.sortTagsByKey)
  const order = globalState(({ client }) => client.sortTagsByOrder)
  // Filtering and sorting run again only when one of the four inputs changes, not on every render
  // of the screen.
  return useMemo(() => {
    // Filtering comes first, so only the matches are sorted. It also makes a new array, which
    // matters because `orderTags` may hand back the very array it was given.
    const matchingTags = tags.filter(({ name }) => holdsTyped(name, searchText))
    return orderTags(matchingTags, key, order)
  }, [tags, searchText, key, order])
}
