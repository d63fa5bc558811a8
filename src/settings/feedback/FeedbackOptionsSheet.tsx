/*
 * Shows the first feedback sheet, where a person picks the kind of report. Most rows lead on to
 * another sheet; the one for partial feeds sends its report at once. Two rows depend on the
 * document in focus, and a last list holds the action for updates.
 */
import { Category } from '#/foundations/documents/documentEnums'
import { SubMenu } from '#/foundations/screenEnums'
import { markFeedAsPartial } from '#/settings/feedback/feedbackRequests'
import { UpdateOTAAction } from '#/settings/updates/UpdateOTAAction'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import {
  openAccountIssueSubMenu,
  openBugReportSubMenu,
  openFeatureRequestSubMenu,
  openProductQuestionSubMenu,
  openReportingSubMenu,
  setMobileSubmenuOpen,
} from '#/store/sheets'
import { ArrowRightIcon } from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import { ListActionItem } from '#/ui/sheet/ListActionItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

export const FeedbackOptionsSheet = () => (
  <TitledSheet
    sheet={SubMenu.Feedback}
    title="Support and feedback"
    openHeight={450}
    rightButtonText="Cancel"
  >
    <KindsOfReport />
    <List>
      <UpdateOTAAction />
    </List>
  </TitledSheet>
)

/**
 * A parsing report is about a document, so its row needs one in focus. The row for partial feeds
 * also needs that document to come from a feed.
 */
function KindsOfReport() {
  const [doc] = useFocusedPartialDocument(['id', 'category'])
  const row = (label: string, onPress: () => Promise<void>) => (
    <ListActionItem label={label} icon={ArrowRightIcon} onPress={onPress} />
  )
  return (
    <List>
      {row('Product question', openProductQuestionSubMenu)}
      {row('Account/billing issue', openAccountIssueSubMenu)}
      {doc ? row('Parsing issue', openReportingSubMenu) : null}
      {row('Bug report', openBugReportSubMenu)}
      {row('Feature suggestion', openFeatureRequestSubMenu)}
      {doc?.category === Category.RSS
        ? row('Report partial feed content', async () => {
            // Resolves to false on a failed request instead of throwing, so the sheet closes
            // either way and a toast tells the outcome.
            await markFeedAsPartial(doc.id)
            await setMobileSubmenuOpen(SubMenu.Feedback, false)
          })
        : null}
    </List>
  )
}
