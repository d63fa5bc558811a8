/*
 * A form for the two texts of a view, used both to create one and to edit one. It stores nothing
 * itself: accepted texts go to the caller. An empty name is refused, an empty description is not.
 */
import type { SubMenu } from '#/foundations/screenEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { FormSheet } from '#/ui/sheet/FormSheet'

interface ViewFormBottomSheetProps {
  subMenuName: SubMenu
  title: string
  /**
   * Left out for a new view, in which case both fields start empty.
   */
  view?: FilteredView
  onSave: (texts: { name: string; description: string }) => void
}

/** Name and description of a saved view. */
export const ViewFormBottomSheet = ({
  subMenuName,
  title,
  view,
  onSave,
}: ViewFormBottomSheetProps) => (
  <FormSheet
    sheet={subMenuName}
    title={title}
    openHeight={400}
    acceptText="Save"
    fields={[
      { name: 'name', label: 'Name', placeholder: 'Short reads' },
      {
        name: 'description',
        label: 'Description',
        placeholder: 'Articles under 5 min long',
        multiline: true,
        numberOfLines: 4,
      },
    ]}
    initialTexts={{ name: view?.name ?? '', description: view?.description ?? '' }}
    findMistake={({ name }) => (name ? undefined : 'Please, enter a name')}
    onAccept={onSave}
  />
)
