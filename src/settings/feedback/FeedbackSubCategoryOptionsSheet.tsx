import { useState } from 'react'
import { SubMenu } from '#/foundations/screenEnums'
import { getReportWords, mapRequestSubCategoryToLabel } from '#/settings/feedback/feedbackWords'
import { shuffle } from '#/settings/feedback/shuffle'
import { FeedbackCategory } from '#/store/feedbackEnums'
import { openFeedbackReportSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { ArrowRightIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** Asks which area a bug report or a suggestion is about. */
export function FeedbackSubCategoryOptionsSheet() {
  const isBug = globalState(({ cmdPalette }) => cmdPalette.subMenu === SubMenu.BugReport)
  const sheet = isBug ? SubMenu.BugReport : SubMenu.FeatureRequest
  const category = isBug ? FeedbackCategory.Bug : FeedbackCategory.Feature
  return (
    <TitledSheet
      sheet={sheet}
      title={getReportWords(category).title}
      openHeight={510}
      rightButtonText="Cancel"
    >
      <Areas sheet={sheet} category={category} />
    </TitledSheet>
  )
}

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
