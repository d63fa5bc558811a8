/*
 * Defines what a swipe on a document row can do and works out which of these actions the slots of
 * a list hold. The table of actions is built once, as the module loads, and getSwipeActions
 * narrows it to the locations of the account. For a row, useDocListSwipeActions picks the slots of
 * its list from the client state, looks up their ids in the narrowed table and turns labels that
 * depend on the document into plain values. The settings hook covers every configured list and
 * leaves such labels as they are. A running action gets the document as the row showed it, apart
 * from its present state.
 */
import { mapValues, pickBy } from 'lodash-es'
import { useMemo } from 'react'
import { markDocumentsAsOpenOrUnopen, safeDeleteDocuments } from '#/documents/bulk/bulkActions'
import { takeDocuments } from '#/documents/bulk/takeList'
import { deleteDocumentForUser, toggleDocumentOpened } from '#/documents/documentActions'
import { updateDocumentLocation } from '#/documents/locations'
import { getDocument } from '#/documents/stateGetters'
import { hasTag } from '#/documents/tags/tagRecords'
import { toggleTag } from '#/documents/tags/tags'
import type { SliceDirection } from '#/filters-compiler/sliceDocListQuery'
import { shortListTag } from '#/filters-compiler/viewConstants'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { Haptics } from '#/foundations/haptics'
import { DocListSwipeActionEnum, SwipeDocList } from '#/foundations/screenEnums'
import type { MangoQuery } from '#/foundations/stateTypes'
import { ulid } from '#/foundations/ulid'
import { isSwipeActionAvailable } from '#/lists/swipes/swipeConfig'
import type { SwipeIcon } from '#/lists/swipes/swipeIcons'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import type { SwipeSlots } from '#/store/settings/defaultSwipeConfig'
import { openDocumentInboxActionsSubMenu, openTagsSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'
import { BASE_COLORS } from '#/ui/themes/palette'

/** Some labels tell what a swipe would do to just this document. */
type ForDocument<T> = T | ((isOpened: boolean, hasShortlistTag: boolean) => T)

/**
 * The part of a document that a row captures when it is drawn. Moves read the location from it,
 * the shortlist toggle reads the tags, and the seen toggle hands all of it on.
 */
export type ShownDocument = Pick<Document, 'triage_status' | 'firstOpenedAt' | 'tags'>

/**
 * Coarser than the ids: the shortlist tag toggle counts as 'move', because it also changes the
 * location.
 */
export type SwipeActionCategory = 'all' | 'move' | 'changeSeenStatus' | 'noteAndTags' | 'delete'

export interface SwipeAction {
  id: DocListSwipeActionEnum
  /** In the settings. */
  name: string
  shortName: ForDocument<string>
  /** Behind the row. */
  docListName: ForDocument<string>
  /** #RRGGBB */
  color: string
  icon: ForDocument<SwipeIcon>
  /**
   * Does what the row offered as it was shown: a second swipe in a hurry neither repeats the first nor takes it
   * back. The query is that of the row's list, where it has one.
   */
  action: (documentId: string, shown: ShownDocument, listQuery?: MangoQuery) => Promise<void>
  category: SwipeActionCategory
}

/** Ready to be drawn and run for one document. */
export type ResolvedSwipeAction = Omit<SwipeAction, 'shortName' | 'docListName' | 'icon'> & {
  shortName: string
  docListName: string
  icon: SwipeIcon
}

/**
 * Partial because an action that the account's locations rule out has no key here, so a lookup by
 * id can give undefined.
 */
export type SwipeActions = Partial<Record<DocListSwipeActionEnum, SwipeAction>>

const BY_SWIPE = { userInteraction: 'swipe' }

/**
 * Builds an action that sends a document to one fixed location. The caller's userInteraction goes
 * unchanged into the update, so it need not be 'swipe'.
 */
function makeMoveAction(
  id: DocListSwipeActionEnum,
  location: DocumentLocation,
  color: string,
  icon: SwipeIcon,
  userInteraction: string,
): SwipeAction {
  // Read once, while the table below is built at import. The name does not change afterwards, and
  // it serves as both row labels.
  const locationName = getUIFriendlyNameForDocumentLocation(location)
  return {
    id,
    name: `Move to ${locationName}`,
    shortName: locationName,
    docListName: locationName,
    color,
    icon,
    // The location comes from what the row showed, not from a fresh read, and goes along with the
    // target so that the update knows what the swipe was based on.
    action: async (documentId, { triage_status: shownLocation }) => {
      await updateDocumentLocation(documentId, location, { userInteraction, shownLocation })
    },
    category: 'move',
  }
}

/**
 * Builds an action for all documents on one side of the swiped row. With 'above' and true, the
 * settings read "Mark all above as seen" and the row reads "Mark above as seen".
 */
function makeMarkAction(
  id: DocListSwipeActionEnum,
  direction: SliceDirection,
  markAsOpen: boolean,
  icon: SwipeIcon,
): SwipeAction {
  const status = markAsOpen ? 'seen' : 'unseen'
  return {
    id,
    name: `Mark all ${direction} as ${status}`,
    shortName: markAsOpen ? 'Seen' : 'Unseen',
    docListName: `Mark ${direction} as ${status}`,
    color: BASE_COLORS.blue50,
    icon,
    action: async (documentId, _shown, listQuery) => {
      // The swiped row is the point at which the list is cut; the direction says which side of it
      // is taken.
      const part = { direction, cutoffDocId: documentId }
      const docQuery = listQuery && (await takeDocuments(listQuery, part))
      await markDocumentsAsOpenOrUnopen({ docQuery, markAsOpen, options: BY_SWIPE })
    },
    category: 'changeSeenStatus',
  }
}

/**
 * Takes its documents as the mark actions do, but insists on a query: deleting must be bound to a
 * known part of a list.
 */
function makeDeleteRestAction(id: DocListSwipeActionEnum, direction: SliceDirection): SwipeAction {
  return {
    id,
    name: `Delete all ${direction}`,
    shortName: `All ${direction}`,
    docListName: `Delete all ${direction}`,
    color: BASE_COLORS.red50,
    icon: 'DeleteIcon',
    action: async (documentId, _shown, listQuery) => {
      const part = { direction, cutoffDocId: documentId }
      const docQuery = listQuery && (await takeDocuments(listQuery, part))
      // Reached when the caller passed no list query, or when takeDocuments gave nothing. Throwing
      // rejects the action's promise before any deletion is asked for.
      if (!docQuery) {
        throw new Error(`${id} has no documentQuery`)
      }
      // Not awaited, so the action's promise settles without waiting for the deletion. For 'above'
      // the event is called "delete-all-documents-above".
      void safeDeleteDocuments(docQuery, {
        ...BY_SWIPE,
        eventName: `delete-all-documents-${direction}`,
      })
    },
    category: 'delete',
  }
}

/** In the order in which the settings offer them. */
const ALL_ACTIONS: SwipeAction[] = [
  {
    id: DocListSwipeActionEnum.AllActions,
    name: 'All actions',
    shortName: 'All actions',
    docListName: 'All actions',
    color: BASE_COLORS.purple50,
    icon: 'ActionsIcon',
    action: async (documentId) => {
      // The haptic tap is not awaited, so it does not hold up the menu.
      void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
      // Must come before the menu opens: the menu is given no id, so the focus is what ties it to
      // the swiped row.
      await setFocusedDocumentId(documentId, BY_SWIPE)
      await openDocumentInboxActionsSubMenu()
    },
    category: 'all',
  },
  makeMoveAction(
    DocListSwipeActionEnum.MoveToInbox,
    DocumentLocation.New,
    BASE_COLORS.teal70,
    'InboxIcon',
    'swipe',
  ),
  makeMoveAction(
    DocListSwipeActionEnum.MoveToLater,
    DocumentLocation.Later,
    BASE_COLORS.indigo40,
    'LaterIcon',
    'unknown',
  ),
  makeMoveAction(
    DocListSwipeActionEnum.MoveToShortlist,
    DocumentLocation.Shortlist,
    BASE_COLORS.yellow80,
    'ShortListRemoveIcon',
    'unknown',
  ),
  makeMoveAction(
    DocListSwipeActionEnum.MoveToArchive,
    DocumentLocation.Archive,
    BASE_COLORS.orange70,
    'ArchiveIcon',
    'swipe',
  ),
  {
    id: DocListSwipeActionEnum.ToggleShortlistTag,
    name: 'Toggle shortlist (tag)',
    shortName: getShortlistTagLabel,
    docListName: getShortlistTagLabel,
    color: '#E1B000',
    // Label and icon name what the swipe would do, not the present state: a document that has the
    // tag gets the icon for removing it.
    icon: (_isOpened, hasShortlistTag) =>
      hasShortlistTag ? 'ShortListRemoveIcon' : 'ShortListAddIcon',
    // Toggles the tag only while the document still has it, or lacks it, as the row showed.
    action: async (documentId, shown) => {
      const document = await getDocument(documentId)
      // Say the row showed no tag and a first swipe has added it. A second swipe that still
      // carries the old row compares true with false and stops, where a bare toggle would remove
      // the tag again.
      if (document && hasTag(document.tags, shortListTag) !== hasTag(shown.tags, shortListTag)) {
        return
      }
      // One undo takes back both.
      const options = { ...BY_SWIPE, correlationId: ulid() }
      // The tag changes first, then the location. The document goes to Later whether the tag was
      // added or removed.
      await toggleTag(documentId, shortListTag, options)
      await updateDocumentLocation(documentId, DocumentLocation.Later, {
        ...options,
        dontShowToastIfSameDocumentLocation: true,
      })
    },
    category: 'move',
  },
  {
    id: DocListSwipeActionEnum.ToggleSeen,
    name: 'Mark as seen / unseen',
    shortName: getToggleSeenLabel,
    docListName: getToggleSeenLabel,
    color: BASE_COLORS.blue50,
    // Shows the outcome, as the label does: an opened document gets the icon for unseen.
    icon: (isOpened) => (isOpened ? 'UnseenIcon' : 'SeenIcon'),
    // No comparison is made here, unlike in the tag toggle; the shown state is handed on to
    // toggleDocumentOpened instead.
    action: (documentId, shown) => toggleDocumentOpened(documentId, false, shown),
    category: 'changeSeenStatus',
  },
  makeMarkAction(DocListSwipeActionEnum.MarkAboveAsSeen, 'above', true, 'SeenAboveIcon'),
  makeMarkAction(DocListSwipeActionEnum.MarkBelowAsSeen, 'below', true, 'SeenBelowIcon'),
  makeMarkAction(DocListSwipeActionEnum.MarkAboveAsUnseen, 'above', false, 'UnseenAboveIcon'),
  makeMarkAction(DocListSwipeActionEnum.MarkBelowAsUnseen, 'below', false, 'UnseenBelowIcon'),
  {
    id: DocListSwipeActionEnum.NoteAndTags,
    name: 'Tags',
    shortName: 'Tags',
    docListName: 'Tags',
    color: BASE_COLORS.green50,
    icon: 'TagIcon',
    action: async (documentId) => {
      // Focus first, as for the menu of all actions: the tags sheet is opened without an id.
      await setFocusedDocumentId(documentId, BY_SWIPE)
      await openTagsSubMenu()
    },
    category: 'noteAndTags',
  },
  {
    id: DocListSwipeActionEnum.DeleteDocument,
    name: 'Delete document',
    shortName: 'Delete',
    docListName: 'Delete',
    color: BASE_COLORS.red50,
    icon: 'DeleteIcon',
    action: async (documentId) => {
      await deleteDocumentForUser(documentId, BY_SWIPE)
    },
    category: 'delete',
  },
  makeDeleteRestAction(DocListSwipeActionEnum.DeleteAbove, 'above'),
  makeDeleteRestAction(DocListSwipeActionEnum.DeleteBelow, 'below'),
]

/**
 * Has to stay a function declaration. The table above refers to it while the module loads, which
 * works only because declarations are hoisted; a const arrow function here would throw at import.
 */
function getShortlistTagLabel(_isOpened: boolean, hasShortlistTag: boolean): string {
  return hasShortlistTag ? 'Unshortlist-tag' : 'Shortlist-tag'
}

function getToggleSeenLabel(isOpened: boolean): string {
  return isOpened ? 'Unseen' : 'Seen'
}

/** What swipes can be set to do, as far as the account's locations allow it. */
export const getSwipeActions = (documentLocations: readonly string[]): SwipeActions =>
  Object.fromEntries(
    ALL_ACTIONS.filter(({ id }) => isSwipeActionAvailable(id, documentLocations)).map((action) => [
      action.id,
      action,
    ]),
  )

/**
 * Maps the place where a row is shown to the list whose slots apply. The seen tab matters only for
 * the feed, which has separate slots for new and seen.
 */
export function getSwipeDocList({
  documentLocation,
  isSeenTab,
  documentLocations,
}: {
  documentLocation?: string | null
  isSeenTab: boolean
  documentLocations: readonly string[]
}): SwipeDocList {
  switch (documentLocation) {
    case DocumentLocation.Archive:
      return SwipeDocList.LibraryArchive
    case DocumentLocation.Feed:
      return isSeenTab ? SwipeDocList.FeedSeen : SwipeDocList.FeedNew
    case DocumentLocation.Later:
      return SwipeDocList.LibraryLater
    case DocumentLocation.New:
      return SwipeDocList.LibraryInbox
    case DocumentLocation.Shortlist:
      return SwipeDocList.LibraryShortlist
    default:
      // Reached for null, undefined and locations without a case of their own, such as a view that
      // belongs to no location. Accounts without New have no inbox, so they use the slots of
      // Later.
      return documentLocations.includes(DocumentLocation.New)
        ? SwipeDocList.LibraryInbox
        : SwipeDocList.LibraryLater
  }
}

/**
 * Fixes the three fields that may depend on the document. The rest, including the action itself,
 * is copied as it is.
 */
export function resolveSwipeAction(
  action: SwipeAction,
  isOpened: boolean,
  hasShortlistTag: boolean,
): ResolvedSwipeAction {
  // Calls whatever is a function, so it must be used only on label and icon fields: given the
  // action field, it would run the swipe.
  const resolve = <T>(value: ForDocument<T>): T =>
    typeof value === 'function'
      ? (value as (isOpened: boolean, hasShortlistTag: boolean) => T)(isOpened, hasShortlistTag)
      : value
  return {
    ...action,
    shortName: resolve(action.shortName),
    docListName: resolve(action.docListName),
    icon: resolve(action.icon),
  }
}

/** Those that are available: a slot set to something else does nothing until it is reset. */
export type DocListSwipeActions = Partial<Record<keyof SwipeSlots, ResolvedSwipeAction>>

/** What the four swipes on a row do. */
export function useDocListSwipeActions(
  documentLocation: string | null | undefined,
  isSeenTab: boolean,
  isOpened: boolean,
  hasShortlistTag: boolean,
): DocListSwipeActions {
  const documentLocations = useDocumentLocations()
  // Selects the slots of a single list, so the memo below depends on those rather than on the
  // whole configuration.
  const slots = globalState(
    ({ client }) =>
      client.swipeConfig[getSwipeDocList({ documentLocation, isSeenTab, documentLocations })],
  )
  return useMemo(() => {
    const actions = getSwipeActions(documentLocations)
    // Unavailable ids are dropped before the lookup, which is what makes the non-null assertions
    // hold. If left is MoveToInbox and the account lacks New, the result has no left at all.
    return mapValues(
      pickBy(slots, (id) => actions[id]),
      (id) => resolveSwipeAction(actions[id!]!, isOpened, hasShortlistTag),
    )
  }, [documentLocations, slots, isOpened, hasShortlistTag])
}

/** All lists and their swipes, for the settings. */
export function useSwipeActionsConfig(): Record<
  SwipeDocList,
  Partial<Record<keyof SwipeSlots, SwipeAction>>
> {
  const documentLocations = useDocumentLocations()
  const config = globalState(({ client }) => client.swipeConfig)
  return useMemo(() => {
    const actions = getSwipeActions(documentLocations)
    // Keeps every slot, unlike the hook for rows: one whose action is unavailable stays as a key
    // with the value undefined.
    return mapValues(config, (slots) => mapValues(slots, (id) => actions[id]))
  }, [documentLocations, config])
}
