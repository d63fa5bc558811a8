/*
 * Builds two settings screens, for paged scrolling and for the long-form view, from one shared set
 * of switches. Each screen reads its own list of categories from the client state and hands it
 * down with the matching setter. A category in the list has the feature on by default; a tap sends
 * the switch's whole set of categories with the opposite of what the switch shows.
 */
import { Category } from '#/foundations/documents/documentEnums'
import { Caption, Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import {
  setLongFormInterfaceDefaultForCategories,
  setPaginationDefaultForCategories,
} from '#/store/settings/readingSettings'
import { globalState } from '#/store/state/globalState'
import { ArticleIcon, BookIcon, EmailIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'

/** How documents of each kind open, until the reader chooses otherwise for one. */

export function PagedScrollingDefaultsConfig() {
  const list = globalState(({ client }) => client.ombrelSettings.mobile.paginationOnByDefaultList)
  return (
    <SettingsScreen title="Paged scrolling defaults">
      <Caption>DEFAULT TO PAGED SCROLLING</Caption>
      <CategorySwitches list={list} onChange={setPaginationDefaultForCategories} />
    </SettingsScreen>
  )
}

export function LongFormUIDefaultsConfig() {
  // Independent of the pagination list, so a category can be in one, both or neither.
  const list = globalState(
    ({ client }) => client.ombrelSettings.mobile.longFormInterfaceOnByDefaultList,
  )
  return (
    <SettingsScreen title="Long-form defaults">
      <Explanation size={13}>
        Choose which content types use the long-form reading view by default. The long-form reading
        view is a more minimal UI suited for extended reading.
      </Explanation>
      <Caption>DEFAULT TO LONG-FORM READING VIEW</Caption>
      <CategorySwitches list={list} onChange={setLongFormInterfaceDefaultForCategories} />
    </SettingsScreen>
  )
}

/** A switch shows its first category; the others follow it. */
const SWITCHES = [
  { title: 'EPUBs', icon: BookIcon, categories: [Category.EPUB] },
  { title: 'Emails', icon: EmailIcon, categories: [Category.Email] },
  { title: 'Articles', icon: ArticleIcon, categories: [Category.Article, Category.RSS] },
]

/**
 * What sets the two screens apart: the list to show and the setter that changes it.
 */
interface CategorySwitchesProps {
  /**
   * Null counts as an empty list, so every switch shows off.
   */
  list: Category[] | null
  onChange: (categories: Category[], isOn: boolean) => void
}

/**
 * Holds no state: after a tap the switch moves once the setter has changed the list and the screen
 * renders again with it.
 */
const CategorySwitches = ({ list, onChange }: CategorySwitchesProps) => (
  <List>
    {SWITCHES.map(({ categories, ...row }) => {
      // With a list of just RSS the Articles switch shows off, because Article is looked up; a tap
      // then calls onChange with Article and RSS and true, which brings the two back in step. The
      // assertion relies on each entry of SWITCHES naming at least one category.
      const isOn = list?.includes(categories[0]!) ?? false
      return (
        <SettingsToggle
          key={row.title}
          {...row}
          toggleValue={isOn}
          onPress={() => onChange(categories, !isOn)}
        />
      )
    })}
  </List>
)
