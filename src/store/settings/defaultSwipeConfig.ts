import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { DocListSwipeActionEnum, SwipeDocList } from '#/foundations/screenEnums'

/** What each of the four swipes on a row does; "left" uncovers the row's left edge. */
export interface SwipeSlots {
  leftLong: DocListSwipeActionEnum
  left: DocListSwipeActionEnum
  right: DocListSwipeActionEnum
  rightLong: DocListSwipeActionEnum
}

export type SwipeConfig = Record<SwipeDocList, SwipeSlots>

const BASE_SLOTS: SwipeSlots = {
  leftLong: DocListSwipeActionEnum.MoveToArchive,
  left: DocListSwipeActionEnum.ToggleSeen,
  right: DocListSwipeActionEnum.AllActions,
  rightLong: DocListSwipeActionEnum.MoveToLater,
}

/** In the archive and later lists one long swipe would move a row to where it is already. */
function getMoveOutOfList(
  documentLocations: readonly string[],
): DocListSwipeActionEnum | undefined {
  if (documentLocations.includes(DocumentLocation.New)) {
    return DocListSwipeActionEnum.MoveToInbox
  }
  if (documentLocations.includes(DocumentLocation.Shortlist)) {
    return DocListSwipeActionEnum.MoveToShortlist
  }
  return undefined
}

export function getDefaultSwipeConfig(documentLocations: readonly string[]): SwipeConfig {
  const moveOutOfList = getMoveOutOfList(documentLocations)
  return {
    [SwipeDocList.FeedNew]: { ...BASE_SLOTS },
    [SwipeDocList.FeedSeen]: { ...BASE_SLOTS },
    [SwipeDocList.LibraryArchive]: {
      ...BASE_SLOTS,
      leftLong: moveOutOfList ?? BASE_SLOTS.leftLong,
    },
    [SwipeDocList.LibraryInbox]: { ...BASE_SLOTS },
    [SwipeDocList.LibraryLater]: {
      ...BASE_SLOTS,
      rightLong: moveOutOfList ?? BASE_SLOTS.rightLong,
    },
    [SwipeDocList.LibraryShortlist]: { ...BASE_SLOTS },
  }
}
