import { parseFromTokens, tokenizer } from '#/filters-compiler/parser'
import type { SubMenu } from '#/foundations/screenEnums'
import { FormSheet } from '#/ui/sheet/FormSheet'

interface ViewQueryFormSheetProps {
  subMenuName: SubMenu
  title: string
  rightButtonText: string
  initialQuery?: string
  onSave: (query: string) => void
}

/** Takes a query only when it can be read. */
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
    findMistake={({ query }) => findMistakeInQuery(query)}
    onAccept={({ query }) => onSave(query)}
  />
)

function findMistakeInQuery(query: string): string | undefined {
  if (!query) {
    return 'Please, enter a query'
  }
  const { tokens, errorMessage } = tokenizer(query)
  return errorMessage || parseFromTokens(tokens).errorMessage || undefined
}
