import { useNavigation } from '@react-navigation/native'
import { updateFilteredView } from '#/documents/filteredViews'
import { SplitByKey } from '#/foundations/documents/documentEnums'
import { SubMenu } from '#/foundations/screenEnums'
import { useListOnScreen } from '#/library/listOnScreen'
import { replaceListOnScreen } from '#/library/views/replaceListOnScreen'
import { getFirstScreenOfView } from '#/lists/tabs/openFilteredView'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { SplitByKeyDisplayName } from '#/store/lists/sortRules'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** Chooses the tabs of a saved view. */
export function SplitBySheet() {
  const navigation = useNavigation()
  const documentLocations = useDocumentLocations()
  const { view } = useListOnScreen()
  const split = (splitBy?: SplitByKey) => {
    if (!view) {
      return
    }
    const splitView = { ...view, splitBy }
    void setMobileSubmenuOpen(SubMenu.SelectSplitBy, false)
    updateFilteredView(splitView, { userInteraction: 'tap' })
    replaceListOnScreen(navigation, {
      filteredViewId: view.id,
      screen: getFirstScreenOfView(splitView, documentLocations),
      canGoBack: globalState.getState().mobileActiveTab !== 'library',
    })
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
