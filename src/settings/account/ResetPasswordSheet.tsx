/*
 * Explains that a new password is set by way of an email, and offers a button that has it sent.
 * The password itself is never typed here.
 */
import { SubMenu } from '#/foundations/screenEnums'
import { sendPasswordResetEmail } from '#/settings/account/sendPasswordResetEmail'
import { ActionRow, Explanation } from '#/settings/SettingsScreen'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

export function ResetPasswordSheet() {
  // Only for the sentence on the sheet: sendPasswordResetEmail isn't handed this address. Without
  // a profile the quotation marks stay empty.
  const email = globalState(({ client }) => client.profile?.email ?? '')
  return (
    <TitledSheet
      sheet={SubMenu.ResetPassword}
      title="Change password"
      openHeight={300}
      leftButtonText="Cancel"
      onLeftButtonPress={() => void setMobileSubmenuOpen(SubMenu.ResetPassword, false)}
    >
      <Explanation>{`For security purposes we will send a password reset email to “${email}”`}</Explanation>
      <List>
        <ActionRow
          title="Send password reset email"
          color="textInteractive"
          isCentered
          onPress={sendPasswordResetEmail}
        />
      </List>
    </TitledSheet>
  )
}
