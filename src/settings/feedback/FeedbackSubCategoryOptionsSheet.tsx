import { useState } from 'react'
import { SubMenu } from '#/foundations/screenEnums'
import { getReportWords, mapRequestSubCategoryToLabel } from '#/settings/feedback/feedbackWords'
import { shuffle } from '#/settings/feedback/shuffle'
import { FeedbackCategory } from '#/store/feedbackEnums'
import { openFeedbackReportSubMenu } from '#/store/sheets'
import { ArrowRightIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

const SHEETS = [
  { sheet: SubMenu.BugReport, category: FeedbackCategory.Bug },
  { sheet: SubMenu.FeatureRequest, category: FeedbackCategory.Feature },
]

/** Asks which area a bug report or a suggestion is about; each keeps its title on its way out. */
export const FeedbackSubCategoryOptionsSheet = () =>
  SHEETS.map(({ sheet, category }) => (
    <TitledSheet
      key={sheet}
      sheet={sheet}
      title={getReportWords(category).title}
      openHeight={510}
      rightButtonText="Cancel"
    >
      <Areas sheet={sheet} category={category} />
    </TitledSheet>
  ))

/** In another order at each opening, so that no area gets the reports of those in a hurry. */
function Areas({ sheet, category }: { sheet: SubMenu; category: FeedbackCategory }) {
  const [areas] = useState(() => shuffle([...mapRequestSubCategoryToLabel]))
  return (
    <List>
      {areas.map(([subCategory, label]) => (
        <ListActionItem
          key={subCategory}
          label={label}
          icon={ArrowRightIcon}
          onPress={() => void openFeedbackReportSubMenu(sheet, category, subCategory)}
        />
      ))}
    </List>
  )
}
