/*
 * Offers to move, mark or delete many documents at once: the whole list, or the part above or
 * below the focused document. ActionGroups takes the list once and builds a query for each part
 * that has documents in it. Each ActionGroup turns its query into actions, and all of them run
 * through apply, which closes the sheet while the work goes on. Failures in taking the list and in
 * the actions end in the same toast.
 */
import { Fragment, useEffect, useState } from 'react'
import {
  deleteAllDocumentsInList,
  markDocumentsAsOpenOrUnopen,
  newMoveAllDocsToNewStatus,
} from '#/documents/bulk/bulkActions'
import { makeTakenQuery, type TakenList } from '#/documents/bulk/takeList'
import type { SliceDirection } from '#/filters-compiler/sliceDocListQuery'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { makeLogger } from '#/foundations/logger'
import { BulkActionType, SubMenu } from '#/foundations/screenEnums'
import type { MangoQuery } from '#/foundations/stateTypes'
import { aboveBelowOrAll, groupTitleByBulkType } from '#/library/list-actions/bulkActionGroups'
import { getOfferedList } from '#/library/list-actions/offeredList'
import { useActiveDocumentListRef } from '#/lists/activeDocumentList'
import { DocumentLocationIconMap } from '#/reading/panels/actions/MoveDocActions'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { isMotionOn } from '#/store/window/animationTiming'
import {
  SeenAboveIcon,
  SeenBelowIcon,
  SeenIcon,
  UnseenAboveIcon,
  UnseenBelowIcon,
  UnseenIcon,
} from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { confirm } from '#/ui/sheet/confirm'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

const logger = makeLogger('BulkActionsSheet')
const options = { userInteraction: 'unknown' }

/**
 * Keyed by the same words as the range of a group, so a group finds its icon without further
 * conditions.
 */
const SEEN_ICONS = { all: SeenIcon, above: SeenAboveIcon, below: SeenBelowIcon }
const UNSEEN_ICONS = { all: UnseenIcon, above: UnseenAboveIcon, below: UnseenBelowIcon }

/** Changes every document of the list on screen, or those above or below the focused one. */
export const BulkActionsSheet = () => (
  <TitledSheet
    sheet={SubMenu.BulkActions}
    title="Apply bulk actions"
    openHeight={500}
    scrollAllowance={200}
  >
    <ActionGroups />
  </TitledSheet>
)

function ActionGroups() {
  const cutoffDocId = globalState((state) => state.focusedDocumentId)
  const [list, setList] = useState<TakenList>()
  // Runs once, so all groups work from the same list even if the one on screen changes meanwhile.
  // If no list is offered, nothing is set and the sheet stays empty. The void keeps the promise
  // from being returned, as React expects a cleanup function or nothing.
  useEffect(() => void getOfferedList()?.then(setList, reportFailure), [])
  if (!list) {
    return null
  }
  // Is -1 both when no document is focused and when the focused one isn't in the list; only the
  // group for all documents is shown then.
  const place = cutoffDocId ? list.ids.indexOf(cutoffDocId) : -1
  // Without a direction the query covers the whole list. A direction is passed only when the place
  // is 0 or more, which needs a focused document, so cutoffDocId is set wherever it is used.
  const makeGroup = (type: BulkActionType, direction?: SliceDirection) => (
    <Fragment key={type}>
      <ListDivider label={groupTitleByBulkType[type]} />
      <ActionGroup
        docQuery={makeTakenQuery(list, direction && { direction, cutoffDocId: cutoffDocId! })}
        range={aboveBelowOrAll(type)}
      />
    </Fragment>
  )
  // With the ids a, b and c, focus on a (place 0) offers all and below, b offers all three, and c
  // (place 2) offers all and above, since 2 < 2 is false. A part without documents never gets a
  // group.
  const hasBelow = place >= 0 && place < list.ids.length - 1
  return (
    <>
      {makeGroup(BulkActionType.AllDocs)}
      {place > 0 ? makeGroup(BulkActionType.AboveFocusedDoc, 'above') : null}
      {hasBelow ? makeGroup(BulkActionType.BelowFocusedDoc, 'below') : null}
    </>
  )
}

interface ActionGroupProps {
  docQuery: MangoQuery | undefined
  range: 'all' | 'above' | 'below'
}

function ActionGroup({ docQuery, range }: ActionGroupProps) {
  const locations = useDocumentLocations()
  // Used to leave out the location whose list is on screen, since its documents are there already.
  const listName = globalState((state) => state.listOnScreen?.routeName)
  const list = useActiveDocumentListRef()

  // Gets an action that has already started, so closing the sheet doesn't hold it up or stop it.
  // For deleting, the action must therefore be created inside the callback of confirm, not before
  // it.
  const apply = (
    action: Promise<void>,
    { takesDocumentsAway }: { takesDocumentsAway: boolean },
  ) => {
    // Goes on for as long as there are documents, and tells of itself in toasts.
    action.catch(reportFailure)
    // Moving or deleting takes away the documents over the focused one, so the list goes to its
    // top, where the remaining ones will begin. The other ranges and the marking leave the scroll
    // position alone.
    if (takesDocumentsAway && range === 'above') {
      list?.scrollToOffset({ offset: 0, animated: isMotionOn() })
    }
    void setMobileSubmenuOpen(SubMenu.BulkActions, false)
  }
  // Seen and unseen differ only in this flag, and neither counts as taking documents away, so
  // marking never scrolls the list.
  const mark = (markAsOpen: boolean) =>
    apply(markDocumentsAsOpenOrUnopen({ docQuery, markAsOpen, options }), {
      takesDocumentsAway: false,
    })

  return (
    <List style={{ marginTop: 8 }}>
      {locations
        .filter((location) => location !== listName)
        .map((location) => (
          <ListActionItem
            key={location}
            label={`Move ${range} to ${getUIFriendlyNameForDocumentLocation(location)}`}
            icon={DocumentLocationIconMap[location]}
            onPress={() =>
              apply(newMoveAllDocsToNewStatus({ docQuery, newStatus: location, options }), {
                takesDocumentsAway: true,
              })
            }
          />
        ))}
      <ListActionItem
        label={`Mark ${range} as seen`}
        icon={SEEN_ICONS[range]}
        onPress={() => mark(true)}
      />
      <ListActionItem
        label={`Mark ${range} as unseen`}
        icon={UNSEEN_ICONS[range]}
        onPress={() => mark(false)}
      />
      <ListActionItem
        isDanger
        label={`Delete ${range} documents`}
        onPress={() =>
          confirm(
            `Deleting ${range} documents`,
            'Deleting the documents will also delete their annotations (notes and highlights).',
            () =>
              apply(deleteAllDocumentsInList({ docQuery, options }), { takesDocumentsAway: true }),
          )
        }
      />
    </List>
  )
}

/**
 * Serves as the rejection handler for taking the list as well as for each action, so neither
 * leaves a rejected promise unhandled.
 */
function reportFailure(error: unknown): void {
  logger.error('A bulk action failed', { error })
  createToast({ content: 'The documents could not be changed', category: 'error' })
}
