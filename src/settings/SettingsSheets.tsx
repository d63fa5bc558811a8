import { ChangeEmailSheet } from '#/settings/account/ChangeEmailSheet'
import { ResetPasswordSheet } from '#/settings/account/ResetPasswordSheet'
import { EinkModeSheet } from '#/settings/appearance/EinkModeSheet'
import { ExtraReadingStyleSheet } from '#/settings/appearance/ExtraReadingStyleSheet'
import { FontSheet } from '#/settings/appearance/FontSheet'
import { ReadingStyleSheet } from '#/settings/appearance/ReadingStyleSheet'
import { ThemeSheet } from '#/settings/appearance/ThemeSheet'
import { ChangeImportEmailAddressSheet } from '#/settings/connections/ChangeImportEmailAddressSheet'
import { FeedbackOptionsSheet } from '#/settings/feedback/FeedbackOptionsSheet'
import { FeedbackSubCategoryOptionsSheet } from '#/settings/feedback/FeedbackSubCategoryOptionsSheet'
import { ReportFeedbackSheet } from '#/settings/feedback/ReportFeedbackSheet'
import { SwipeActionsSheet } from '#/settings/swipes/SwipeActionsSheet'

/** Mounted once, above the tabs and the reading screen. */
export const SettingsSheets = () => (
  <>
    <ReadingStyleSheet />
    <ExtraReadingStyleSheet />
    <EinkModeSheet />
    <FontSheet />
    <ThemeSheet />
    <FeedbackOptionsSheet />
    <FeedbackSubCategoryOptionsSheet />
    <ReportFeedbackSheet />
    <SwipeActionsSheet />
    <ChangeEmailSheet />
    <ResetPasswordSheet />
    <ChangeImportEmailAddressSheet />
  </>
)
