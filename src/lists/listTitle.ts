import { isEmptyRssFolder } from '#/filters-compiler/viewConstants'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import type { DocumentLocation, FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { type DocumentListData, getUIFriendlyNameFromFeedDocumentLocation } from '#/lists/listQuery'
import { FeedIcon, LibraryIcon } from '#/ui/icons/icons'
import type { DocumentListRouteParams } from '#/ui/routes'
import type { Drawing } from '#/ui/SvgIcon'

export interface ListTitle {
  title: string
  /** Only the lists of a location have one: they are headed by their route's name alone. */
  titleIcon?: Drawing
  routeName?: string
  /** The title stands in the header instead of on top of the list. */
  isAlwaysShown: boolean
}

export function getListTitle({
  params: { queryName, filterQuery, isFeedView },
  list,
  savedView,
}: {
  params: DocumentListRouteParams
  list: Pick<
    DocumentListData,
    'routeName' | 'currentFeed' | 'currentQuery' | 'isFilteringByOneRss' | 'isFilteringByOneTag'
  >
  savedView?: FilteredView
}): ListTitle {
  const isUnsavedQuery = Boolean(filterQuery) && !savedView
  const isAlwaysShown =
    list.isFilteringByOneRss ||
    list.isFilteringByOneTag ||
    isUnsavedQuery ||
    isEmptyRssFolder(savedView)
  const title =
    savedView?.name ||
    // Whoever opened the list named it once; a feed may have been renamed since.
    (queryName && (list.currentFeed?.name || queryName)) ||
    (isUnsavedQuery ? 'Unsaved view' : isFeedView ? 'Feed' : 'Library')
  if (savedView || list.currentQuery || queryName) {
    return { title, isAlwaysShown }
  }
  return {
    title,
    titleIcon: isFeedView ? FeedIcon : LibraryIcon,
    routeName: isFeedView
      ? getUIFriendlyNameFromFeedDocumentLocation(list.routeName as FeedDocumentLocation)
      : getUIFriendlyNameForDocumentLocation(list.routeName as DocumentLocation),
    isAlwaysShown,
  }
}
