/*
 * Decides which lists have configurable swipes and which actions each may offer. Both answers
 * depend on the document locations in use and on one table, which ties a library list to its
 * location and to the move that would leave a document where it is.
 */
import { groupBy } from 'lodash-es'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { DocListSwipeActionEnum, SwipeDocList } from '#/foundations/screenEnums'
import { getSwipeActions, type SwipeAction } from '#/lists/swipes/swipeActions'

interface SwipeList {
  docList: SwipeDocList
  caption: string
  /** Of a list in the library: where it is, and the move that would lead nowhere. */
  location?: DocumentLocation
  /**
   * Left out for the feed lists, whose offer is therefore not reduced.
   */
  ownMove?: DocListSwipeActionEnum
}

const { MoveToArchive, MoveToInbox, MoveToLater, MoveToShortlist } = DocListSwipeActionEnum

/**
 * The order here is the order of the rows on screen. The inbox is the list whose location is
 * called New.
 */
const SWIPE_LISTS: SwipeList[] = [
  {
    docList: SwipeDocList.LibraryInbox,
    caption: 'LIBRARY → INBOX',
    location: DocumentLocation.New,
    ownMove: MoveToInbox,
  },
  {
    docList: SwipeDocList.LibraryLater,
    caption: 'LIBRARY → LATER',
    location: DocumentLocation.Later,
    ownMove: MoveToLater,
  },
  {
    docList: SwipeDocList.LibraryShortlist,
    caption: 'LIBRARY → SHORTLIST',
    location: DocumentLocation.Shortlist,
    ownMove: MoveToShortlist,
  },
  {
    docList: SwipeDocList.LibraryArchive,
    caption: 'LIBRARY → ARCHIVE',
    location: DocumentLocation.Archive,
    ownMove: MoveToArchive,
  },
  { docList: SwipeDocList.FeedNew, caption: 'FEED → NEW' },
  { docList: SwipeDocList.FeedSeen, caption: 'FEED → SEEN' },
]

/**
 * With the locations New, Later and Archive the shortlist is dropped and five lists remain. The
 * feed lists have no location and pass whatever the argument, even an empty array.
 */
export const getShownSwipeLists = (locations: DocumentLocation[]): SwipeList[] =>
  SWIPE_LISTS.filter(({ location }) => !location || locations.includes(location))

/** What a swipe in this list can be set to, in groups of the same kind. */
export function getOfferedActions(
  docList: SwipeDocList,
  locations: DocumentLocation[],
): SwipeAction[][] {
  // For LibraryLater this is MoveToLater, which the filter then removes. For a feed list it is
  // undefined, which equals no action's id, so all actions stay.
  const ownMove = SWIPE_LISTS.find((list) => list.docList === docList)?.ownMove
  const actions = Object.values(getSwipeActions(locations)).filter(({ id }) => id !== ownMove)
  // Within a group the actions keep their order from getSwipeActions.
  return Object.values(groupBy(actions, 'category'))
}
