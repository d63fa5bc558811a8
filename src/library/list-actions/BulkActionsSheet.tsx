import { Fragment } from 'react'
import { useCount } from '#/database/live/hooks'
import {
  deleteAllDocumentsInList,
  markDocumentsAsOpenOrUnopen,
  newMoveAllDocsToNewStatus,
} from '#/documents/bulk/bulkActions'
import {
  getPartToChange,
  type ListPart,
  makeDocumentInListQuery,
} from '#/documents/getFocusedDocumentListQuery'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { makeLogger } from '#/foundations/logger'
import { BulkActionType, SubMenu } from '#/foundations/screenEnums'
import type { MangoQuery } from '#/foundations/stateTypes'
import { useActiveDocumentListRef } from '#/lists/activeDocumentList'
import { DocumentLocationIconMap } from '#/reading/panels/actions/MoveDocActions'
import { useQueryOnScreen } from '#/store/lists/focusedList'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { aboveBelowOrAll, groupTitleByBulkType } from '#/store/lists/sortRules'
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
  const query = useQueryOnScreen()
  // The focus stays with a document that was swiped away, and an undo puts it anywhere.
  const [countInList] = useCount(
    'documents',
    query && cutoffDocId ? makeDocumentInListQuery(query, cutoffDocId) : null,
  )
  if (!query) {
    return null
  }
  const makeGroup = (type: BulkActionType, part?: ListPart) => (
    <Fragment key={type}>
      <ListDivider label={groupTitleByBulkType[type]} />
      <ActionGroup query={query} range={aboveBelowOrAll(type)} part={part} />
    </Fragment>
  )
  return (
    <>
      {makeGroup(BulkActionType.AllDocs)}
      {cutoffDocId && countInList > 0 ? (
        <>
          {makeGroup(BulkActionType.AboveFocusedDoc, { direction: 'above', cutoffDocId })}
          {makeGroup(BulkActionType.BelowFocusedDoc, { direction: 'below', cutoffDocId })}
        </>
      ) : null}
    </>
  )
}

interface ActionGroupProps {
  /** Of the list that offers the actions, also if another has come when an alert is answered. */
  query: MangoQuery
  range: 'all' | 'above' | 'below'
  part?: ListPart
}

function ActionGroup({ query, range, part }: ActionGroupProps) {
  const locations = useDocumentLocations()
  const listName = globalState((state) => state.listOnScreen?.routeName)
  const list = useActiveDocumentListRef()

  const apply = async (
    action: (docQuery: MangoQuery | undefined) => Promise<void>,
    { takesDocumentsAway }: { takesDocumentsAway: boolean },
  ) => {
    try {
      const docQuery = await getPartToChange(query, part)
      // Goes on for as long as there are documents, and tells of itself in toasts.
      action(docQuery).catch(reportFailure)
      if (takesDocumentsAway && range === 'above') {
        list?.scrollToOffset({ offset: 0, animated: isMotionOn() })
      }
      await setMobileSubmenuOpen(SubMenu.BulkActions, false)
    } catch (error) {
      reportFailure(error)
    }
  }
  const mark = (markAsOpen: boolean) =>
    void apply((docQuery) => markDocumentsAsOpenOrUnopen({ docQuery, markAsOpen, options }), {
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
              void apply(
                (docQuery) => newMoveAllDocsToNewStatus({ docQuery, newStatus: location, options }),
                { takesDocumentsAway: true },
              )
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
              void apply((docQuery) => deleteAllDocumentsInList({ docQuery, options }), {
                takesDocumentsAway: true,
              }),
          )
        }
      />
    </List>
  )
}

function reportFailure(error: unknown): void {
  logger.error('A bulk action failed', { error })
  createToast({ content: 'The documents could not be changed', category: 'error' })
}
