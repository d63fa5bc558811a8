/*
 * Offers the actions that one swipe of one list can be set to, and stores the choice. A small
 * store outside the component tree carries the subject of the sheet, because the screen that opens
 * it and the sheet itself are separate components. That store has to be filled before the sheet
 * opens; choosing an action updates the setting and then closes the sheet.
 */
import type { ReactNode } from 'react'
import { create } from 'zustand'
import { type DocListSwipeActionEnum, SubMenu, type SwipeDocList } from '#/foundations/screenEnums'
import { getOfferedActions } from '#/settings/swipes/swipeLists'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import type { SwipeSlots } from '#/store/settings/defaultSwipeConfig'
import { updateSwipeAction } from '#/store/settings/settings'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { List } from '#/ui/list/List'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

interface SheetData {
  docList: SwipeDocList
  swipeType: keyof SwipeSlots
  /**
   * A snapshot taken when the sheet is requested; it does not follow later changes of the setting.
   */
  currentAction: DocListSwipeActionEnum | undefined
}

/**
 * Undefined until a swipe has been tapped for the first time. The sheet then renders with an empty
 * title and no choices.
 */
const useSheetData = create<SheetData | undefined>(() => undefined)

/** Says which swipe the sheet is about, before it opens. */
export const setActionSheetData = (data: SheetData): void => useSheetData.setState(data, true)

const SWIPE_NAMES = {
  leftLong: 'long left swipe',
  left: 'short left swipe',
  right: 'short right swipe',
  rightLong: 'long right swipe',
}

export function SwipeActionsSheet() {
  const data = useSheetData()
  const choose = async (action: DocListSwipeActionEnum) => {
    if (data) {
      // Awaited before closing, so if the update rejects, the closing line is not reached and the
      // sheet stays open.
      await updateSwipeAction(data.docList, data.swipeType, action, { userInteraction: 'tap' })
      await setMobileSubmenuOpen(SubMenu.SwipeActions, false)
    }
  }
  // Called even without data, since hooks must run in the same order on every render; the missing
  // list is dealt with inside.
  const actions = useSwipePaletteActions(choose, data?.docList, data?.currentAction)
  return (
    <TitledSheet
      sheet={SubMenu.SwipeActions}
      title={data ? `Select ${SWIPE_NAMES[data.swipeType]}` : ''}
      openHeight={600}
    >
      {actions}
    </TitledSheet>
  )
}

/**
 * Returns one list per category, or undefined while no document list is known. Reading group[0] is
 * sound because groupBy creates a group along with its first member, so none is empty.
 */
function useSwipePaletteActions(
  onSelect: (action: DocListSwipeActionEnum) => void,
  docList: SwipeDocList | undefined,
  currentAction: DocListSwipeActionEnum | undefined,
): ReactNode {
  const locations = useDocumentLocations()
  return (
    docList &&
    getOfferedActions(docList, locations).map((group) => (
      <List key={group[0]!.category}>
        {group.map(({ id, name }) => (
          <ChoiceItem
            key={id}
            label={name}
            isSelected={id === currentAction}
            onPress={() => onSelect(id)}
          />
        ))}
      </List>
    ))
  )
}
