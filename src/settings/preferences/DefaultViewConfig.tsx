/*
 * Lets the reader pick the page on which the app opens. The choice is read from the persistent
 * settings and written back through the shared updater, without a toast, since the moved radio
 * button already shows the result.
 */
import { DefaultPage } from '#/foundations/screenEnums'
import { Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import { updateDefaultPageSetting } from '#/settings/settingsUpdaters'
import { globalState } from '#/store/state/globalState'
import { RadioButtonGroup } from '#/ui/settings-rows/RadioButtonGroup'

const PAGES = [
  { id: DefaultPage.Home, text: 'Home' },
  { id: DefaultPage.Library, text: 'Library' },
  { id: DefaultPage.Feed, text: 'Feed' },
  { id: DefaultPage.Search, text: 'Search' },
  { id: DefaultPage.CurrentlyReading, text: 'Currently reading' },
]

export function DefaultViewConfig() {
  // Undefined until a choice has been stored. The group then marks Library, but this is a fallback
  // for display: nothing is written until the reader picks a page.
  const defaultPage = globalState(({ persistent }) => persistent.settings.defaultPage)
  return (
    <SettingsScreen title="Default view">
      <Explanation>Default view that opens when you launch Ombrel.</Explanation>
      <RadioButtonGroup<DefaultPage>
        items={PAGES}
        currentValue={defaultPage ?? DefaultPage.Library}
        onChange={(page) =>
          void updateDefaultPageSetting(page, { userInteraction: 'tap', showToast: false })
        }
      />
    </SettingsScreen>
  )
}
