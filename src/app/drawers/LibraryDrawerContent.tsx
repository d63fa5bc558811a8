/*
 * Builds the library drawer: the places and document types stand in the page's header, and the
 * tags are its rows. A query narrows the tags, and focus in the search field hides the places.
 * That search state is local and ends when the active tab changes, whereas the two collapsed flags
 * live in the global state and are changed through the settings functions. Rows leave through
 * leaveDrawerFor, which closes the drawer before it navigates.
 */
import { memo, useEffect, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DrawerPage } from '#/app/drawers/DrawerPage'
import { type DrawerNavigation, leaveDrawerFor } from '#/app/drawers/drawerNavigation'
import { ListHeaderCollapsible } from '#/app/drawers/ListHeaderCollapsible'
import { searchRows } from '#/app/drawers/searchRows'
import {
  allDefaultCategoriesQueries,
  type DefaultCategoryQuery,
  getCategoriesIconMap,
} from '#/filters-compiler/viewConstants'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { Spacing } from '#/foundations/layout/spacing'
import type { FilteredView } from '#/foundations/stateTypes'
import { openFilteredView } from '#/lists/tabs/openFilteredView'
import {
  useDocumentLocations,
  useGlobalTagsAsArray,
  useSavedFilteredViews,
} from '#/store/lists/libraryHooks'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { setIsLibraryCollapsed, setIsTagsCollapsed } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import {
  ArticleIcon,
  BookIcon,
  EmailIcon,
  LibraryIcon,
  PdfIcon,
  TagIcon,
  TrashIcon,
  TweetIcon,
  VideoIcon,
} from '#/ui/icons/icons'
import { ListItemWithIcon } from '#/ui/list/ListItemWithIcon'
import { inTab } from '#/ui/routes'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { SearchBar } from '#/ui/text/SearchBar'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

/**
 * One shared array, so that a collapsed list gets the same data on each render instead of a new
 * empty array. It must not be changed in place.
 */
const NO_TAGS: GlobalTag[] = []

/** Where one can go within the library: its places, its kinds of documents, its tags. */
export const LibraryDrawerContent = memo(function LibraryDrawerContent({
  navigation,
}: {
  navigation: DrawerNavigation
}) {
  const [isSearching, setIsSearching] = useState(false)
  const [query, setQuery] = useState('')
  const [tags] = useGlobalTagsAsArray()
  // For an empty query searchRows hands back the very array it was given, so the list's data
  // changes only with the tags themselves.
  const shownTags = useMemo(() => searchRows(tags, query, ({ name }) => [name]), [tags, query])
  const isCollapsed = globalState(({ client }) => client.navigationSidebar.isTagsCollapsed)
  const { navigate } = leaveDrawerFor(navigation)

  // Who has been on another tab finds all tags again.
  useEffect(() => {
    // Both have to be reset. The query alone would bring the tags back but leave the places hidden
    // for as long as isSearching stays true.
    const endSearch = () => {
      setQuery('')
      setIsSearching(false)
    }
    // Listens to the one value without drawing the drawer again for it. The returned function ends
    // the subscription on unmount. As the listener uses nothing but state setters, it never goes
    // stale and the effect needs no dependencies.
    return globalState.subscribe((state) => state.mobileActiveTab, endSearch)
  }, [])

  // A tag that came without its name is found by its id, which is the name in lower case.
  const openTag = (tag: GlobalTag) => {
    // A tag with the id "science" and no name opens with the query tag:"science" and has "science"
    // as its title.
    const name = tag.name || tag.id
    navigate(
      ...inTab('Library', 'LibraryFilteredViewDocumentList', {
        screen: FilteredViewScreen.SplitByNothing,
        filterQuery: `tag:"${name}"`,
        queryName: name,
        canGoBack: false,
      }),
    )
  }

  // Collapsing the tags takes away the rows and the search field but not the query, so unfolding
  // them shows the same selection. A query that matches nothing still leaves the field in place,
  // since the check looks at the unfiltered tags.
  return (
    <DrawerPage
      navigation={navigation}
      rows={isCollapsed ? NO_TAGS : shownTags}
      renderRow={(tag, position) => (
        <ListItemWithIcon
          {...position}
          name={tag.name || 'No name'}
          leftElement={<DrawerIcon svg={TagIcon} />}
          onPress={() => openTag(tag)}
        />
      )}
    >
      {isSearching ? null : <Places navigation={navigation} />}
      <ListHeaderCollapsible
        title="Tags"
        isCollapsed={isCollapsed}
        setIsCollapsed={(value) => void setIsTagsCollapsed(value, { userInteraction: 'click' })}
        customStyles={isSearching ? styles.aloneAtTop : undefined}
      />
      {!isCollapsed && (tags.length > 0 || query !== '') ? (
        <View style={styles.search}>
          <SearchBar
            placeHolder="Find tag"
            searchQuery={query}
            setSearchQuery={setQuery}
            showCancel={false}
            onFocus={() => setIsSearching(true)}
            onBlur={() => setIsSearching(false)}
          />
        </View>
      ) : null}
    </DrawerPage>
  )
})

/**
 * Library and Trash are both first and last because each forms a block of its own, with the
 * document types and a gap between them.
 */
function Places({ navigation }: { navigation: DrawerNavigation }) {
  const { navigate } = leaveDrawerFor(navigation)
  return (
    <>
      <ThemedText role="heading" style={styles.title}>
        Browse
      </ThemedText>
      <ListItemWithIcon
        isFirst
        isLast
        name="Library"
        leftElement={<DrawerIcon svg={LibraryIcon} />}
        onPress={() => navigate(...inTab('Library', 'TabsList'))}
      />
      <LibraryCategoriesList navigation={navigation} />
      <View style={styles.gap} />
      <ListItemWithIcon
        isFirst
        isLast
        name="Trash"
        leftElement={<DrawerIcon svg={TrashIcon} />}
        onPress={() => navigate(...inTab('Library', 'TrashView', { isLibraryView: true }))}
      />
    </>
  )
}

/**
 * Built once when the module loads. The result is looked up by a category's query, not by the
 * names given here.
 */
const CATEGORY_ICONS = getCategoriesIconMap<Drawing>({
  articlesIcon: ArticleIcon,
  emailsIcon: EmailIcon,
  epubsIcon: BookIcon,
  pdfsIcon: PdfIcon,
  tweetsIcon: TweetIcon,
  videosIcon: VideoIcon,
})

/**
 * A saved view counts as a category when its query equals one of the default queries exactly. The
 * cast is for the type checker alone, since includes on an array of literals would refuse any
 * other string. The narrowed type is what allows the lookup in CATEGORY_ICONS.
 */
const isCategoryView = (
  view: FilteredView,
): view is FilteredView & { query: DefaultCategoryQuery } =>
  (allDefaultCategoriesQueries as readonly string[]).includes(view.query)

function LibraryCategoriesList({ navigation }: { navigation: DrawerNavigation }) {
  // The views keep the order in which they are saved. The query also serves as the row's key, so a
  // default query is expected in one saved view at most.
  const views = useSavedFilteredViews().filter(isCategoryView)
  const documentLocations = useDocumentLocations()
  // Separate from the flag for the tags, so folding one section leaves the other as it was.
  const isCollapsed = globalState(({ client }) => client.navigationSidebar.isLibraryCollapsed)
  return (
    <>
      <ListHeaderCollapsible
        title="Types"
        isCollapsed={isCollapsed}
        setIsCollapsed={(value) => void setIsLibraryCollapsed(value, { userInteraction: 'click' })}
        customStyles={isCollapsed ? styles.collapsed : undefined}
      />
      {isCollapsed
        ? null
        : views.map((view, index) => (
            <ListItemWithIcon
              key={view.query}
              name={view.name}
              isFirst={index === 0}
              isLast={index === views.length - 1}
              leftElement={<DrawerIcon svg={CATEGORY_ICONS[view.query]} />}
              onPress={() =>
                openFilteredView({
                  type: 'library',
                  documentLocations,
                  navigation: leaveDrawerFor(navigation),
                  view,
                  canGoBack: false,
                })
              }
            />
          ))}
    </>
  )
}

/**
 * A component of its own because renderRow is a plain callback, in which useTheme could not be
 * called.
 */
function DrawerIcon({ svg }: { svg: Drawing }) {
  const theme = useTheme()
  return <SvgIcon svg={svg} color={theme.iconInteractive} />
}

/**
 * marginTop and marginBottom win over marginVertical, and these styles are laid over the header's
 * own margin of 16 on both sides. A collapsed header thus keeps 16 above and 0 below, and one
 * alone at the top has 0 above and 16 below.
 */
const styles = StyleSheet.create({
  title: { fontSize: 26, fontWeight: '600', marginBottom: 14 },
  gap: { height: 24 },
  collapsed: { marginVertical: 0, marginTop: 16 },
  aloneAtTop: { marginVertical: 0, marginBottom: 16 },
  search: { marginBottom: Spacing.baseHorizontalMargin },
})
