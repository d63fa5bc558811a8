/*
 * Gives the Library, Feed and Search tabs a native stack each, so that each keeps its own history
 * of screens. None of them mounts a screen until the persistent state has loaded; up to then its
 * container draws nothing. The list of a filtered view is one component in all three, under a
 * route name of its own in each.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { ManageFeedSources } from '#/library/feeds/ManageFeedSources'
import { DocumentSearchContainer } from '#/library/search/DocumentSearchContainer'
import { ManageTags } from '#/library/tags/ManageTags'
import { TrashView } from '#/library/trash/TrashView'
import { FeedDocumentListTabs } from '#/lists/tabs/FeedDocumentListTabs'
import { FilteredViewDocumentListTabs } from '#/lists/tabs/FilteredViewDocumentListTabs'
import { getListScreenId } from '#/lists/tabs/getListScreenId'
import { LibraryDocumentListTabs } from '#/lists/tabs/LibraryDocumentListTabs'
import { globalState } from '#/store/state/globalState'
import type { FeedStackParams, LibraryStackParams, SearchStackParams } from '#/ui/routes'
import { useStackOptions } from '#/ui/window/useStackOptions'

/**
 * Created once, outside the components: created during a render, they would be new component types
 * each time, and React would mount the whole stack afresh.
 */
const LibraryStack = createNativeStackNavigator<LibraryStackParams>()
const FeedStack = createNativeStackNavigator<FeedStackParams>()
const SearchStack = createNativeStackNavigator<SearchStackParams>()

const useIsLibraryLoaded = () => globalState((state) => state.persistentStateLoaded)
/**
 * `headerShown` comes after the spread and so wins over whatever the shared options say.
 */
const useScreenOptions = () => ({ ...useStackOptions(), headerShown: false })

export function LibraryViewContainer() {
  // Must stay above the early return, since React needs the same hooks in the same order on every
  // render.
  const screenOptions = useScreenOptions()
  if (!useIsLibraryLoaded()) {
    return null
  }
  // `getId` lets one route name stand for many lists: going to a list with another id adds a
  // screen instead of reusing the one that is open.
  return (
    <LibraryStack.Navigator screenOptions={screenOptions}>
      <LibraryStack.Screen name="TabsList" component={LibraryDocumentListTabs} />
      <LibraryStack.Screen
        name="LibraryFilteredViewDocumentList"
        component={FilteredViewDocumentListTabs}
        getId={getListScreenId}
      />
      <LibraryStack.Screen name="ManageTags" component={ManageTags} />
      <LibraryStack.Screen
        name="TrashView"
        component={TrashView}
        initialParams={{ isLibraryView: true }}
      />
    </LibraryStack.Navigator>
  )
}

/**
 * 'TabsList' is also the first route of the Library stack; the two don't clash because each
 * belongs to its own navigator.
 */
export function FeedViewContainer() {
  const screenOptions = useScreenOptions()
  if (!useIsLibraryLoaded()) {
    return null
  }
  return (
    <FeedStack.Navigator screenOptions={screenOptions}>
      <FeedStack.Screen name="TabsList" component={FeedDocumentListTabs} />
      <FeedStack.Screen
        name="FeedFilteredViewDocumentList"
        component={FilteredViewDocumentListTabs}
        getId={getListScreenId}
      />
      <FeedStack.Screen
        name="ManageFeedSourcesInFeed"
        component={ManageFeedSources}
        initialParams={{ previousViewName: 'Feed' }}
      />
    </FeedStack.Navigator>
  )
}

/**
 * Begins with the search itself instead of a list of tabs. TrashView is shared with the Library
 * stack, and `isLibraryView` tells it which of the two it was opened in.
 */
export function SearchStackContainer() {
  const screenOptions = useScreenOptions()
  if (!useIsLibraryLoaded()) {
    return null
  }
  return (
    <SearchStack.Navigator screenOptions={screenOptions}>
      <SearchStack.Screen name="DocumentSearchContainer" component={DocumentSearchContainer} />
      <SearchStack.Screen
        name="SearchFilteredViewDocumentList"
        component={FilteredViewDocumentListTabs}
        getId={getListScreenId}
      />
      <SearchStack.Screen
        name="TrashView"
        component={TrashView}
        initialParams={{ isLibraryView: false }}
      />
    </SearchStack.Navigator>
  )
}
