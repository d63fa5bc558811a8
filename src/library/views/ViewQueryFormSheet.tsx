/*
 * A form for a single query, shared by sheets that show its results and sheets that store it. An
 * empty text gets its own message; any other goes through findMistakeInQuery before the caller
 * receives it.
 */
import { findMistakeInQuery } from '#/filters-compiler/convertQueryToDatabaseQuery'
import type { SubMenu } from '#/foundations/screenEnums'
import { FormSheet } from '#/ui/sheet/FormSheet'

interface ViewQueryFormSheetProps {
  subMenuName: SubMenu
  title: string
  rightButtonText: string
  /**
   * When absent, the field starts empty.
   */
  initialQuery?: string
  onSave: (query: string) => void
}

/** Takes a query only when it can be used. */
export const ViewQueryFormSheet = ({
  subMenuName,
  title,
  rightButtonText,
  initialQuery = '',
  onSave,
}: ViewQueryFormSheetProps) => (
  <FormSheet
    sheet={subMenuName}
    title={title}
    openHeight={250}
    acceptText={rightButtonText}
    fields={[
      {
        name: 'query',
        placeholder: 'tag:favorite',
        multiline: true,
        autoCapitalize: 'none',
        autoCorrect: false,
        style: { height: 150, fontFamily: 'RobotoMono-Regular', fontSize: 15 },
      },
    ]}
    initialTexts={{ query: initialQuery }}
    findMistake={({ query }) => (query ? findMistakeInQuery(query) : 'Please, enter a query')}
    onAccept={({ query }) => onSave(query)}
  />
)
