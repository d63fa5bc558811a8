/*
 * Offers further reading options in a sheet that leads back to the appearance sheet. ExtraOptions
 * takes the focused document for the EPUB row and the mobile ombrelSettings for justification and
 * direction, so the first row belongs to one document while the others do not. Presses go to
 * actions, and the new values return through the hooks.
 */
import { toggleEpubOriginalStyles } from '#/documents/reading/viewFlags'
import { Category, TextDirection } from '#/foundations/documents/documentEnums'
import { SubMenu } from '#/foundations/screenEnums'
import { StyleSubSheet } from '#/settings/appearance/StyleSubSheet'
import { JustifyIcon, LeftToRightIcon, RightToLeftIcon } from '#/settings/settingsIcons'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { setTextDirection, toggleShouldJustifyText } from '#/store/settings/readingSettings'
import { globalState } from '#/store/state/globalState'
import { BookIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'

export const ExtraReadingStyleSheet = () => (
  <StyleSubSheet
    sheet={SubMenu.ExtraStyleSettings}
    title="More style options"
    openHeight={400}
    scrollAllowance={100}
  >
    <ExtraOptions />
  </StyleSubSheet>
)

function ExtraOptions() {
  // There may be no focused document; the EPUB row is then left out and the other rows still show.
  // Only these three fields are selected, so a row that reads another one must add it here.
  const [doc] = useFocusedPartialDocument(['id', 'source_specific_data', 'category'])
  // Any direction other than RightToLeft counts as left to right below, so exactly one of the two
  // choices is selected whatever is stored.
  const { justifyText, direction } = globalState(({ client }) => client.ombrelSettings.mobile)
  return (
    <>
      {doc?.category === Category.EPUB ? (
        <List>
          <SettingsToggle
            title="Original EPUB styles"
            icon={BookIcon}
            toggleValue={doc.source_specific_data?.epub?.originalStylesEnabled ?? false}
            onPress={() => void toggleEpubOriginalStyles(doc.id, { userInteraction: 'unknown' })}
          />
        </List>
      ) : null}
      <ListDivider label="Typography" />
      <List>
        <SettingsToggle
          title="Justify text"
          icon={JustifyIcon}
          toggleValue={justifyText}
          onPress={() => void toggleShouldJustifyText({ userInteraction: 'click' })}
        />
      </List>
      <ListDivider label="Text direction" />
      <List>
        <ChoiceItem
          label="Left to right"
          icon={LeftToRightIcon}
          isSelected={direction !== TextDirection.RightToLeft}
          onPress={() => void setTextDirection(TextDirection.LeftToRight)}
        />
        <ChoiceItem
          label="Right to left"
          icon={RightToLeftIcon}
          isSelected={direction === TextDirection.RightToLeft}
          onPress={() => void setTextDirection(TextDirection.RightToLeft)}
        />
      </List>
    </>
  )
}
