/*
 * Lets the person pick what the saved view on screen is split by, or nothing at all. A tap closes
 * the sheet and passes on a changed copy of the view, which is then stored and opened again.
 */
import { SplitByKey } from '#/foundations/documents/documentEnums'
import { SubMenu } from '#/foundations/screenEnums'
import { useListOnScreen } from '#/library/listOnScreen'
import { useChangeView } from '#/library/views/useChangeView'
import { SplitByKeyDisplayName } from '#/store/lists/sortRules'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** Chooses the tabs of a saved view. */
export function SplitBySheet() {
  const changeView = useChangeView()
  const { view } = useListOnScreen()
  // "None" calls this without an argument. The undefined splitBy still overwrites the old key in
  // the copy, which removes the split. With no view on screen a tap does nothing, and the sheet
  // stays open.
  const split = (splitBy?: SplitByKey) => {
    if (view) {
      void setMobileSubmenuOpen(SubMenu.SelectSplitBy, false)
      changeView({ ...view, splitBy }, 'tap')
    }
  }
  return (
    <TitledSheet sheet={SubMenu.SelectSplitBy} title="Split filtered view" openHeight={500}>
      <ListDivider label="Split by" />
      <List>
        {Object.values(SplitByKey).map((key) => (
          <ChoiceItem
            key={key}
            label={SplitByKeyDisplayName[key]}
            isSelected={view?.splitBy === key}
            onPress={() => split(key)}
          />
        ))}
        <ChoiceItem label="None" isSelected={!view?.splitBy} onPress={() => split()} />
      </List>
    </TitledSheet>
  )
}
